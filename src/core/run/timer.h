#pragma once
#include "base/run.h"

/// Game time, the sum of all frame deltas. A timer that sleeps costs nothing: only the earliest is looked at.
class TimerManager {
 public:
  using Id = std::uint64_t;
  static constexpr int Forever = 0;
  Id addTimer(std::function<void()> fn, double interval, int count = Forever);
  void removeTimer(Id id);
  bool runs(Id id) { return id && find(id); }
  void delayToNextFrame(std::function<void()> fn);  // calls fn not in the next update(), but in the one after it
  void update(double delta);
  double getCurrentTime() const { return double(now) / 1e9; }
  double getDeltaTime() const { return double(delta) / 1e9; }
  i64 getCurrentFrame() const { return frame; }
  size_t getTimerCount() const { return records.size() - spare.size(); }

 private:
  struct Record {
    std::function<void()> fn;
    i64 interval = 0;  // in nanoseconds, as are all times here
    int left = 0;      // how many more times it runs; 0: for ever
    Id id = 0;         // 0: the record is free
  };
  struct Due {
    i64 time;
    Id id;
    bool operator<(const Due& o) const { return time != o.time ? time > o.time : id > o.id; }
  };
  static constexpr int slotBits = 24;  // the lowest bits of an id say which record it has; above them is a number that never comes again
  static size_t slotOf(Id id) { return id & ((Id(1) << slotBits) - 1); }
  Record* find(Id id) {
    const size_t slot = slotOf(id);
    return slot < records.size() && records[slot].id == id ? &records[slot] : nullptr;
  }
  void push(Due due);
  void fire(Due due);
  i64 now = 0, delta = 0, frame = 0;
  bool runsDelayed = false;  // whether update() is calling the functions of delayToNextFrame()
  Id serial = 0;
  std::vector<Record> records;
  std::vector<size_t> spare;                                     // the free records
  std::vector<Due> heap;                                         // the earliest is on top
  std::vector<Due> again;                                        // timers that have run in this frame, and will run again
  std::vector<std::function<void()>> delayed, runNext, running;  // functions of delayToNextFrame(): each update moves them on by one list
};

inline double gameTime() { return the<TimerManager>().getCurrentTime(); }

/// A timer that ends with its owner.
class Timer {
 public:
  Timer() = default;
  Timer(double interval, std::function<void()> fn, int count = TimerManager::Forever)
      : id(the<TimerManager>().addTimer(std::move(fn), interval, count)) {}
  Timer(Timer&& o) noexcept : id(std::exchange(o.id, 0)) {}
  Timer& operator=(Timer&& o) noexcept {
    std::swap(id, o.id);
    return *this;
  }
  ~Timer() { stop(); }
  explicit operator bool() const { return the<TimerManager>().runs(id); }  // whether it will still run
  void stop() {
    if (id && maybe<TimerManager>()) the<TimerManager>().removeTimer(id);
    id = 0;
  }

 private:
  TimerManager::Id id = 0;
};

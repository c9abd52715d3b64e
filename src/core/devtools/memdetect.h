#pragma once
#include <atomic>
#include <thread>
#include <unordered_map>

#include "base/trace.h"

/// Finds the source lines that allocate. Recording costs much time and is switched on by a developer; otherwise allocations are only
/// counted.
class Memdetect {
 public:
  Memdetect() = default;
  ~Memdetect();
  void StartRecordAlloc(bool ignoreLine = false);  // by file only; while it runs, it stops it instead
  void StopRecordAllocAndDumpStat(const std::string& filename = "memAlloc.csv");
  bool isRecording() const { return recording; }

  size_t allocations() const { return allocated; }  // of the whole program since the start
  static size_t heapInUse();                        // bytes

  void heard(size_t size) {
    allocated.fetch_add(1, std::memory_order_relaxed);
    if (recording) [[unlikely]]
      note(size);
  }

 private:
  struct Place {
    Stack stack;
    size_t count = 0, bytes = 0;
  };
  void note(size_t size);
  std::atomic<size_t> allocated = 0;
  std::atomic<bool> recording = false;
  bool busy = false, byFile = false, any = false;
  std::thread::id thread;
  std::unordered_map<size_t, Place> places;
};

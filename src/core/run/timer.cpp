#include "core/run/timer.h"

#include <cmath>

static i64 nanoseconds(double seconds) {
  constexpr double longest = 3e9;  // a hundred years, which is as good as never
  return seconds > 0 ? std::llround(std::min(seconds, longest) * 1e9) : 0;
}

void TimerManager::push(Due due) {
  heap.push_back(due);
  std::push_heap(heap.begin(), heap.end());
}

TimerManager::Id TimerManager::addTimer(std::function<void()> fn, double interval, int count) {
  if (spare.empty()) {
    spare.push_back(records.size());
    records.emplace_back();
    again.reserve(records.capacity());  // so that no frame allocates memory, however many timers are due at once
  }
  const size_t slot = spare.back();
  spare.pop_back();
  const Id id = ++serial << 24 | slot;
  records[slot] = {std::move(fn), nanoseconds(interval), count, id};
  push({(beforePass ? now - delta : now) + records[slot].interval, id});
  return id;
}

void TimerManager::removeTimer(Id id) {
  if (auto* r = find(id)) {
    r->id = 0;
    r->fn = nullptr;
    spare.push_back(id & 0xffffff);
  }
  if (heap.size() > 64 && heap.size() > 4 * (records.size() - spare.size())) {  // most entries belong to cancelled timers, and are dropped
    std::erase_if(heap, [this](Due d) { return !find(d.id); });
    std::make_heap(heap.begin(), heap.end());
  }
}

void TimerManager::delayToNextFrame(std::function<void()> fn) { nextFrame[frame % 2].push_back(std::move(fn)); }

void TimerManager::update(double seconds) {
  delta = nanoseconds(seconds);
  now += delta;
  ++frame;
  beforePass = true;
  running.swap(nextFrame[frame % 2]);
  for (auto& fn : running) protect("next frame", fn);
  running.clear();
  beforePass = false;
  while (!heap.empty() && heap.front().time < now) {
    const Due due = heap.front();
    std::pop_heap(heap.begin(), heap.end());
    heap.pop_back();
    if (find(due.id)) fire(due);
  }
  for (Due d : again) push(d);
  again.clear();
}

void TimerManager::fire(Due due) {
  Record* r = find(due.id);
  auto fn = std::move(r->fn);                          // the call may add timers and so move the record
  if (r->left && --r->left == 0) removeTimer(due.id);  // a timer that runs for the last time counts as ended already
  const bool went = protect("timer", fn);
  if (r = find(due.id); !r) return;
  r->fn = std::move(fn);
  if (!went) return removeTimer(due.id);
  again.push_back({due.time + r->interval, due.id});
}

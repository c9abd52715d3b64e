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
  const Id id = ++serial << slotBits | slot;
  records[slot] = {std::move(fn), nanoseconds(interval), count, id};
  // Functions of delayToNextFrame() run before the timers of their frame, but `now` is the end of that frame already. The timers that they
  // add count from its beginning.
  const i64 begin = runsDelayed ? now - delta : now;
  push({begin + records[slot].interval, id});
  return id;
}

void TimerManager::removeTimer(Id id) {
  if (auto* r = find(id)) {
    r->id = 0;
    r->fn = nullptr;
    spare.push_back(slotOf(id));
  }
  const bool isMostlyCancelled = heap.size() > 64 && heap.size() > 4 * getTimerCount();
  if (!isMostlyCancelled) return;
  std::erase_if(heap, [this](Due d) { return !find(d.id); });
  std::make_heap(heap.begin(), heap.end());
}

void TimerManager::delayToNextFrame(std::function<void()> fn) { delayed.push_back(std::move(fn)); }

void TimerManager::update(double seconds) {
  delta = nanoseconds(seconds);
  now += delta;
  ++frame;
  running.swap(runNext);  // what was delayed before the last update
  runNext.swap(delayed);
  runsDelayed = true;
  for (auto& fn : running) protect("next frame", fn);
  runsDelayed = false;
  running.clear();
  while (!heap.empty() && heap.front().time < now) {
    const Due due = heap.front();
    std::pop_heap(heap.begin(), heap.end());
    heap.pop_back();
    if (find(due.id)) fire(due);
  }
  for (Due d : again) push(d);  // only now, so that no timer runs twice in a frame
  again.clear();
}

void TimerManager::fire(Due due) {
  Record* r = find(due.id);
  auto fn = std::move(r->fn);  // the call may add timers and so move the record
  const bool isLastTime = r->left == 1;
  if (r->left) --r->left;
  if (isLastTime) removeTimer(due.id);  // before the call, for which the timer counts as ended already
  const bool hasSucceeded = protect("timer", fn);
  r = find(due.id);
  if (!r) return;  // it has ended, perhaps by its own call
  r->fn = std::move(fn);
  if (!hasSucceeded) return removeTimer(due.id);
  again.push_back({due.time + r->interval, due.id});
}

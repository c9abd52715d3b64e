/*
 * Collects functions under a lock, then calls them without it, so that they can post more for the
 * next run.
 */
#include "platform/os/mainqueue.h"

void MainQueue::post(std::function<void()> fn) {
  std::lock_guard lock(mutex);
  waiting.push_back(std::move(fn));
}
void MainQueue::run(const std::function<void(const std::function<void()>&)>& call) {
  std::vector<std::function<void()>> posted;
  {
    std::lock_guard lock(mutex);
    posted.swap(waiting);
  }
  for (auto& fn : posted) call(fn);
}

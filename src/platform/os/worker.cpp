#include "platform/os/worker.h"

#include <SDL_thread.h>

#include "base/parts.h"

static const Service<Worker> service{Life::Process, 20, [](Run& run) { run.add<Worker>(the<MainQueue>()); }};

Worker::~Worker() {
  {
    std::lock_guard lock(mutex);
    ending = true;
  }
  wake.post(threads.size());
  for (auto& t : threads) t.join();
}
void Worker::run(std::function<void()> work, std::function<void()> done) {
  {
    std::lock_guard lock(mutex);
    jobs.push_back({std::move(work), std::move(done)});
  }
  if (threads.size() < atOnce) threads.emplace_back([this] { loop(); });
  wake.post();
}
void Worker::loop() {
  for (;;) {
    wake.wait();
    std::unique_lock lock(mutex);
    if (ending) return SDL_TLSCleanup();  // frees what SDL keeps for each thread, such as the text of its last error
    Job job = std::move(jobs.front());
    jobs.pop_front();
    lock.unlock();
    job.work();
    job.work = {};  // frees what the work has held before `done` runs
    queue.post(std::move(job.done));
  }
}

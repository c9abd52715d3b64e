#pragma once
#include <deque>
#include <thread>

#include "platform/os/mainqueue.h"
#include "platform/os/semaphore.h"

/// Long work that needs no state of the client: decoding, hashing, encoding.
class Worker {
 public:
  explicit Worker(MainQueue& queue) : queue(queue) {}
  ~Worker();  // waits for what has begun, drops the rest
  /// `done` comes as a queued call of the main thread.
  void run(std::function<void()> work, std::function<void()> done);

 private:
  struct Job {
    std::function<void()> work, done;
  };
  const unsigned atOnce = std::clamp(std::thread::hardware_concurrency(), 3u, 5u) - 1;  // the main thread has one, too
  void loop();
  MainQueue& queue;
  std::mutex mutex;
  Semaphore wake;  // once for each job
  std::deque<Job> jobs;
  bool ending = false;
  std::vector<std::thread> threads;
};

#pragma once
#include <deque>
#include <thread>

#include "platform/os/mainqueue.h"
#include "platform/os/semaphore.h"

/// Threads for long work that needs no state of the client, such as decoding, hashing or encoding.
class Worker {
 public:
  explicit Worker(MainQueue& queue) : queue(queue) {}
  ~Worker();  // waits for what has begun, drops the rest
  /// `done` is called on the main thread, through its queue.
  void run(std::function<void()> work, std::function<void()> done);

 private:
  struct Job {
    std::function<void()> work, done;
  };
  void loop();
  // Two to four threads. With three processors or more, one is left to the main thread.
  const unsigned atOnce = std::clamp(std::thread::hardware_concurrency(), 3u, 5u) - 1;
  MainQueue& queue;
  std::mutex mutex;
  Semaphore wake;  // posted once for each job
  std::deque<Job> jobs;
  bool ending = false;
  std::vector<std::thread> threads;
};

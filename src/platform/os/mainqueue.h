#pragma once
#include <mutex>

#include "base/base.h"

/// What other threads have to say reaches the main thread here, at the start of a frame.
class MainQueue {
 public:
  void post(std::function<void()> fn);  // from any thread
  /// Runs what was posted before this call; `call` guards each one.
  void run(const std::function<void(const std::function<void()>&)>& call);

 private:
  std::mutex mutex;
  std::vector<std::function<void()>> waiting;
};

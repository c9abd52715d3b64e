#pragma once
#include <mutex>

#include "base/base.h"

/// Functions that other threads want the main thread to call. It does so at the start of a frame.
class MainQueue {
 public:
  void post(std::function<void()> fn);  // can be called from any thread
  /// Runs all functions that were posted before this call, each one by `call`, which catches its errors.
  void run(const std::function<void(const std::function<void()>&)>& call);

 private:
  std::mutex mutex;
  std::vector<std::function<void()>> waiting;
};

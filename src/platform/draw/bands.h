#pragma once
#include <mutex>
#include <thread>

#include "base/base.h"
#include "platform/os/semaphore.h"

/// Other cores draw parts of a picture while the main thread draws one, too.
class Bands {
 public:
  ~Bands();
  using Draw = std::function<void(int band)>;  // must leave the other bands alone
  void draw(int bands, const Draw& each);      // comes back when all are drawn

 private:
  void loop();
  void drawNext(std::unique_lock<std::mutex>& lock);
  const unsigned helpers = std::clamp(std::thread::hardware_concurrency(), 1u, 4u) - 1;  // it reads a file: not for each picture
  std::mutex mutex;
  Semaphore wake, drawn;
  const Draw* band = nullptr;
  int begun = 0, open = 0, count = 0;  // open: those not drawn yet
  bool ending = false;
  std::vector<std::thread> threads;
};

#pragma once
#include <mutex>
#include <thread>

#include "base/base.h"
#include "platform/os/semaphore.h"

/// Draws a picture in parts, on several cores at once.
class Bands {
 public:
  ~Bands();
  using Draw = std::function<void(int band)>;  // draws one part, and must leave the others alone
  void draw(int bands, const Draw& each);      // returns when all of them are drawn

 private:
  void help();  // what each further thread does
  void drawNext(std::unique_lock<std::mutex>& lock);
  const unsigned helpers = std::clamp(std::thread::hardware_concurrency(), 1u, 4u) - 1;  // asked only once: the system reads a file for it
  std::mutex mutex;
  Semaphore wake, drawn;
  const Draw* drawBand = nullptr;
  int count = 0;   // how many bands the picture has
  int begun = 0;   // how many of them somebody draws or has drawn
  int undone = 0;  // how many of them aren't finished
  bool ending = false;
  std::vector<std::thread> threads;
};

/*
 * Caller and helper threads take band numbers from one shared counter under the mutex but draw
 * unlocked, so quicker threads take more bands.
 */
#include "platform/draw/bands.h"

Bands::~Bands() {
  {
    std::lock_guard lock(mutex);
    ending = true;
  }
  wake.post(threads.size());
  for (auto& t : threads) t.join();
}
void Bands::draw(int bands, const Draw& each) {
  while (threads.size() < helpers) threads.emplace_back([this] { help(); });
  std::unique_lock lock(mutex);
  drawBand = &each;
  begun = 0;
  count = bands;
  undone = bands;
  wake.post(threads.size());
  while (begun < count) drawNext(lock);
  lock.unlock();
  drawn.wait();  // until the other threads have finished their bands
}
void Bands::drawNext(std::unique_lock<std::mutex>& lock) {
  const int next = begun;
  ++begun;
  lock.unlock();
  (*drawBand)(next);
  lock.lock();
  --undone;
  // Whichever thread finishes last posts, even the caller, matching the single wait in draw().
  if (!undone) drawn.post();
}
void Bands::help() {
  for (;;) {
    // A thread that wakes late finds no band left and waits again.
    wake.wait();
    std::unique_lock lock(mutex);
    if (ending) return;
    while (begun < count) drawNext(lock);
  }
}

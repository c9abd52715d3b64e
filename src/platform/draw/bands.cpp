#include "platform/draw/bands.h"

Bands::~Bands() {
  {
    std::lock_guard lock(mutex);
    ending = true;
  }
  wake.notify_all();
  for (auto& t : threads) t.join();
}
void Bands::draw(int bands, const Draw& each) {
  while (threads.size() < helpers) threads.emplace_back([this] { loop(); });
  std::unique_lock lock(mutex);
  band = &each, begun = 0, open = count = bands;
  wake.notify_all();
  while (begun < count) drawNext(lock);
  drawn.wait(lock, [this] { return !open; });
}
void Bands::drawNext(std::unique_lock<std::mutex>& lock) {
  const int next = begun++;
  lock.unlock();
  (*band)(next);
  lock.lock();
  if (!--open) drawn.notify_one();
}
void Bands::loop() {
  std::unique_lock lock(mutex);
  for (;;) {
    wake.wait(lock, [this] { return ending || begun < count; });
    if (ending) return;
    drawNext(lock);
  }
}

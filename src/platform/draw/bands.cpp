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
  while (threads.size() < helpers) threads.emplace_back([this] { loop(); });
  std::unique_lock lock(mutex);
  band = &each;
  begun = 0;
  open = count = bands;
  wake.post(threads.size());
  while (begun < count) drawNext(lock);
  lock.unlock();
  drawn.wait();
}
void Bands::drawNext(std::unique_lock<std::mutex>& lock) {
  const int next = begun++;
  lock.unlock();
  (*band)(next);
  lock.lock();
  if (!--open) drawn.post();
}
void Bands::loop() {
  for (;;) {
    wake.wait();
    std::unique_lock lock(mutex);
    if (ending) return;
    while (begun < count) drawNext(lock);
  }
}

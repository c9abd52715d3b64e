#pragma once
#include <SDL_mutex.h>

/// Lets one thread wake others. With a condition variable, it might have to wait until a thread that was woken before has run: on a busy
/// machine this can take many frames.
class Semaphore {
 public:
  Semaphore() = default;
  Semaphore(const Semaphore&) = delete;
  ~Semaphore() { SDL_DestroySemaphore(semaphore); }
  void post(size_t times = 1) {
    for (; times; --times) SDL_SemPost(semaphore);
  }
  void wait() { SDL_SemWait(semaphore); }

 private:
  SDL_sem* const semaphore = SDL_CreateSemaphore(0);
};

#include "systemevents.h"

#include <dlfcn.h>

#include <deque>

static std::deque<SDL_Event> waiting;

void sendToWindow(const SDL_Event& e) { waiting.push_back(e); }
/// Replaces SDL's own function. Tests can't use SDL's queue of events: if SDL 2 is only a layer over SDL 3, they come out as other events.
extern "C" int SDL_PollEvent(SDL_Event* e) {
  static const auto original = reinterpret_cast<decltype(&SDL_PollEvent)>(::dlsym(RTLD_NEXT, "SDL_PollEvent"));
  if (waiting.empty()) return original(e);
  *e = waiting.front();
  waiting.pop_front();
  return 1;
}

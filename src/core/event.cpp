#include "core/event.h"

EventBus::Subscription EventBus::listen(int event, void* self, Call call) {
  auto& c = channels[event];
  // added while the event is delivered: hears it from the next frame on
  return Subscription(
      c.listeners.emplace_back(std::make_shared<Listener>(Listener{self, call, c.depth ? the<TimerManager>().getCurrentFrame() + 1 : 0})));
}
void EventBus::dispatch(int event, std::string_view name, const void* payload) {
  auto& c = channels[event];
  if (!c.depth) std::erase_if(c.listeners, [](auto& l) { return !l->call; });
  ++c.depth;
  const i64 frame = the<TimerManager>().getCurrentFrame();
  for (size_t i = 0, n = c.listeners.size(); i < n; ++i) {
    Listener* l = c.listeners[i].get();  // stays: listeners are only erased between passes
    if (l->call && l->from <= frame && !protect(name, [&] { l->call(l->self, payload); })) l->call = nullptr;
  }
  --c.depth;
}

#include "core/run/event.h"

#include "core/run/profiler.h"

void EventBus::Channel::sweep() {
  if (!depth) std::erase_if(listeners, [](auto& l) { return !l->call; });
}
EventBus::Subscription EventBus::listen(int event, void* self, Call call) {
  auto& c = channels[size_t(event)];
  if (c.listeners.size() == c.listeners.capacity()) c.sweep();  // drops ended subscriptions before the list grows
  // A listener that is added while an event is delivered gets such events only from the next frame on.
  const i64 from = c.depth ? the<TimerManager>().getCurrentFrame() + 1 : 0;
  return Subscription(c.listeners.emplace_back(std::make_shared<Listener>(Listener{self, call, from})));
}
size_t EventBus::getListenerCount() const {
  size_t n = 0;
  for (auto& c : channels) n += size_t(std::ranges::count_if(c.listeners, [](auto& l) { return l->call != nullptr; }));
  return n;
}
void EventBus::dispatch(int event, std::string_view name, const void* payload) {
  auto& c = channels[size_t(event)];
  if (c.listeners.empty()) return;
  const Profiler::Span span("GlobalEvent : ", name);
  c.sweep();
  ++c.depth;
  const i64 frame = the<TimerManager>().getCurrentFrame();
  for (size_t i = 0, n = c.listeners.size(); i < n; ++i) {
    Listener* l = c.listeners[i].get();  // stays valid: listeners are only erased between passes
    const bool isNew = l->from > frame;  // added while such an event was delivered, so it only gets later ones
    if (!l->call || isNew) continue;
    const bool isHandled = protect(name, [&] { l->call(l->self, payload); });
    if (!isHandled) l->call = nullptr;  // a handler that has failed isn't called again
  }
  --c.depth;
}

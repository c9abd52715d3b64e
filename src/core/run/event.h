#pragma once
#include "base/typeindex.h"
#include "core/run/timer.h"

/// Delivers events to their listeners. A handler may subscribe, unsubscribe and dispatch. If it throws, that is reported, and its
/// subscription ends.
class EventBus {
 public:
  EventBus() : channels(size_t(typeCount<EventBus>())) {}
  using Call = void (*)(void* self, const void* event);
  struct Listener {
    void* self;
    Call call;     // null once the subscription has ended
    i64 from = 0;  // the first frame whose events it gets
  };
  class Subscription {
   public:
    explicit Subscription(std::shared_ptr<Listener> l) : listener(std::move(l)) {}
    Subscription(Subscription&&) = default;
    Subscription& operator=(Subscription&& o) noexcept {
      std::swap(listener, o.listener);
      return *this;
    }
    ~Subscription() {
      if (listener) listener->call = nullptr;
    }

   private:
    std::shared_ptr<Listener> listener;
  };
  [[nodiscard]] Subscription listen(int event, void* self, Call call);
  void dispatch(int event, std::string_view name, const void* payload);
  size_t getListenerCount() const;

 private:
  struct Channel {
    std::vector<std::shared_ptr<Listener>> listeners;
    int depth = 0;  // how many events of this type are being delivered: a handler may dispatch another one
    void sweep();   // removes ended subscriptions, unless an event is being delivered
  };
  std::vector<Channel> channels;  // one for each type of event
};
template <class E> inline constexpr const int& eventIndex = typeIndex<EventBus, E>;  // by reference, since it may get its number only later
template <class E> void dispatch(const E& event) { the<EventBus>().dispatch(eventIndex<E>, reflect::typeName<E>(), &event); }

#pragma once
#include "base/parts.h"
#include "core/ask/ask.h"
#include "core/net/message.h"
#include "core/run/event.h"

/// What an object subscribes to ends with it.
class Owner {
 public:
  Owner() = default;
  Owner(const Owner&) = delete;
  /// From here on nothing reaches the object, though it may live a little longer.
  void release() {
    subscriptions.clear();
    token.reset();
  }
  /// What was to come later does not come.
  void forget() { token = std::make_shared<char>(); }

 protected:
  friend class Debounce;
  /// listen<&Me::onItems, &Me::onPlayer>(): the parameter says which event each takes
  template <auto... Handlers> void listen() { (listenOne<reflect::Bound<Handlers>>(), ...); }
  /// on<Event::ModuleInfoChange, MODULE_TYPE_ARENA, &Me::updateView>(): only when the event's first field is that value. The handler takes
  /// the event or nothing.
  template <class E, auto Value, auto Handler> void on() {
    using B = reflect::Bound<Handler>;
    subscriptions.push_back(the<EventBus>().listen(eventIndex<E>, static_cast<typename B::Class*>(this), [](void* self, const void* event) {
      if (boost::pfr::get<0>(*static_cast<const E*>(event)) != Value) return;
      if constexpr (requires { typename B::Param; }) {
        static_assert(std::is_same_v<typename B::Param, E>, "the handler takes another event");
        B::call(self, event);
      } else {
        B::call(self);
      }
    }));
  }
  /// A callback that leaves the object: does nothing once the object is gone.
  template <class F> auto guard(F fn) {
    return [fn, alive = std::weak_ptr(token)](auto&&... args) {
      if (!alive.expired()) fn(std::forward<decltype(args)>(args)...);
    };
  }
  [[nodiscard]] Timer after(double seconds, std::function<void()> fn) { return Timer(seconds, guard(std::move(fn)), 1); }
  [[nodiscard]] Timer every(double seconds, std::function<void()> fn) { return Timer(seconds, guard(std::move(fn))); }

 private:
  template <class B> void listenOne() {
    subscriptions.push_back(the<EventBus>().listen(eventIndex<typename B::Param>, static_cast<typename B::Class*>(this), B::call));
  }
  std::shared_ptr<char> token = std::make_shared<char>();
  std::vector<EventBus::Subscription> subscriptions;
};

/// Folds a burst of calls into one, a given time after the last.
class Debounce {
 public:
  Debounce(Owner* owner, double seconds, std::function<void()> fn) : owner(*owner), seconds(seconds), fn(std::move(fn)) {}
  void operator()() { timer = owner.after(seconds, fn); }

 private:
  Owner& owner;
  double seconds;
  std::function<void()> fn;
  Timer timer;
};

class BaseController : public Owner {
 public:
  /// One whose constructor has failed is gone, too: nobody may call what it had offered before.
  virtual ~BaseController() {
    the<Network>().forget(this);
    the<Questions>().forget(this);
  }
  virtual void init() {}  // every controller exists now
  void leaveScene() {
    forget();
    reset();
  }
  virtual void reset() {}              // back to how it was built
  virtual void gameStartCallback() {}  // the player enters the game world
  virtual void disconnect() {}         // the connection is lost
  virtual void reconnect() {}          // and is back
  virtual void backLogin() {}          // back to the account view
  virtual void reStartGame() {}
  /// The player's game begins anew, after a reconnection or on another server: what the server tells again goes, what he wants stays.
  virtual void userInfoReset() {}

 protected:
  template <auto... Handlers> void receive() { (receiveOne<reflect::Bound<Handlers>>(), ...); }

 private:
  template <class B> void receiveOne() {
    using M = typename B::Param;
    using reflect::Kind;
    static_assert(std::ranges::none_of(reflect::fields<M>, [](auto& f) { return f.kind == Kind::Text || f.kind == Kind::Texts; }),
                  "what arrives as text is Written");
    the<Network>().receive({&messageInfo<M>, static_cast<typename B::Class*>(this), [](void* self, std::string_view bytes) {
                              const M m = codec::decode<M>(bytes);
                              B::call(self, &m);
                            }});
  }
};

/// The one line that makes a controller part of every run: const Controller<RideController> controller{119};
struct ControllerRow : Registered<ControllerRow> {
  ControllerRow(int id, std::string_view name, BaseController& (*make)(Run&)) : Registered(id), name(name), make(make) {}
  std::string_view name;
  BaseController& (*make)(Run&);
  static const std::vector<const ControllerRow*>& inOrder();  // by number; throws when two share one
};
template <class C> struct Controller : ControllerRow {
  explicit Controller(int id) : ControllerRow(id, reflect::typeName<C>(), [](Run& run) -> BaseController& { return run.add<C>(); }) {}
};

#pragma once
#include "base/parts.h"
#include "core/ask/ask.h"
#include "core/net/message.h"
#include "core/run/event.h"

/// A base for objects that listen to events or run timers: both end with the object.
class Owner {
 public:
  Owner() = default;
  Owner(const Owner&) = delete;
  /// Ends all subscriptions and callbacks now, though the object may live a little longer.
  void release() {
    subscriptions.clear();
    token.reset();
  }
  /// Cancels all calls that are still to come: those of after() and every(), and callbacks made by guard().
  void cancelCalls() { token = std::make_shared<char>(); }

 protected:
  friend class Debounce;
  /// listen<&Me::onItems, &Me::onPlayer>() calls these methods for each event of their parameter's type.
  template <auto... Handlers> void listen() { (listenOne<reflect::Bound<Handlers>>(), ...); }
  /// on<Event::ModuleInfoChange, MODULE_TYPE_ARENA, &Me::updateView>() calls the method only if the first field of the event has that
  /// value. The method takes the event or nothing.
  template <class E, auto Value, auto Handler> void on() {
    using B = reflect::Bound<Handler>;
    subscriptions.push_back(the<EventBus>().listen(eventIndex<E>, static_cast<typename B::Class*>(this), [](void* self, const void* event) {
      if (boost::pfr::get<0>(*static_cast<const E*>(event)) != Value) return;
      if constexpr (requires { typename B::Param; }) {
        static_assert(std::is_same_v<typename B::Param, E>, "the handler must take the event that on<>() names, or nothing");
        B::call(self, event);
      } else {
        B::call(self);
      }
    }));
  }
  /// Wraps a callback that is handed to others: it does nothing once this object is gone.
  template <class F> auto guard(F fn) {
    return [fn, alive = std::weak_ptr(token)](auto&&... args) {
      if (!alive.expired()) fn(std::forward<decltype(args)>(args)...);
    };
  }
  /// Calls fn once, that many seconds from now, or every so many seconds. Keep the Timer in a field: a view that has `Timer hint;` writes
  ///   hint = after(3, [this] { showHint(); });
  /// When the view closes, or the field gets another timer, the call is cancelled.
  [[nodiscard]] Timer after(double seconds, std::function<void()> fn) { return Timer(seconds, guard(std::move(fn)), 1); }
  [[nodiscard]] Timer every(double seconds, std::function<void()> fn) { return Timer(seconds, guard(std::move(fn))); }

 private:
  template <class B> void listenOne() {
    subscriptions.push_back(the<EventBus>().listen(eventIndex<typename B::Param>, static_cast<typename B::Class*>(this), B::call));
  }
  std::shared_ptr<char> token = std::make_shared<char>();  // callbacks run only while the token exists that they were made with
  std::vector<EventBus::Subscription> subscriptions;
};

/// Turns a burst of calls into a single one, `seconds` after the last of them.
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
  /// Also runs if the constructor of a derived class fails: whatever that has registered must no longer be called.
  virtual ~BaseController() {
    the<Network>().forget(this);
    the<Questions>().forget(this);
  }
  virtual void init() {}  // called once all controllers exist
  /// Called when the player returns to the login, not when they change maps.
  void leaveScene() {
    cancelCalls();
    reset();
  }
  virtual void reset() {}              // returns to the state after the constructor
  virtual void gameStartCallback() {}  // the player enters the game world
  virtual void disconnect() {}         // the connection is lost
  virtual void reconnect() {}          // the connection is back
  virtual void backLogin() {}          // the player returns to the account view
  virtual void reStartGame() {}        // the whole client starts anew
  /// Called right before the server's data comes again, after a reconnection or on another server. Forget what the server sends, and keep
  /// what the player wants.
  virtual void userInfoReset() {}

 protected:
  template <auto... Handlers> void receive() { (receiveOne<reflect::Bound<Handlers>>(), ...); }

 private:
  template <class B> void receiveOne() {
    using M = typename B::Param;
    using reflect::Kind;
    static_assert(std::ranges::none_of(reflect::fields<M>, [](auto& f) { return f.kind == Kind::Text || f.kind == Kind::Texts; }),
                  "texts of a message that the client receives must be Written, not std::string");
    the<Network>().receive({&messageInfo<M>, static_cast<typename B::Class*>(this), [](void* self, std::string_view bytes) {
                              const M m = codec::decode<M>(bytes);
                              B::call(self, &m);
                            }});
  }
};

/// This line makes a controller part of every run: const Controller<RideController> controller{119};
struct ControllerRow : Registered<ControllerRow> {
  ControllerRow(int id, std::string_view name, BaseController& (*make)(Run&)) : Registered(id), name(name), make(make) {}
  std::string_view name;
  BaseController& (*make)(Run&);
  static const std::vector<const ControllerRow*>& inOrder();  // sorted by number; throws if two have the same number
};
template <class C> struct Controller : ControllerRow {
  explicit Controller(int id) : ControllerRow(id, reflect::typeName<C>(), [](Run& run) -> BaseController& { return run.add<C>(); }) {}
};

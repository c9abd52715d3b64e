#pragma once
#include "base/run.h"

/// The client needs no list of its parts: each part registers itself by one line beside its own code. Its number says when its turn comes:
/// the lowest comes first, and equal numbers in any order.
template <class T> class Registered {
 public:
  explicit Registered(int order) : order(order) {
    auto link = &first;
    while (*link && (*link)->order < order) link = &(*link)->next;
    next = *link;
    *link = this;
    changed = true;
  }
  ~Registered() {  // leaves the list, since a part that a test registers within a function ends before the others
    auto link = &first;
    while (*link != this) link = &(*link)->next;
    *link = next;
    changed = true;
  }
  Registered(const Registered&) = delete;
  const int order;
  static const std::vector<const T*>& inOrder() {
    static std::vector<const T*> known;
    if (std::exchange(changed, false)) {
      known.clear();
      for (auto part = first; part; part = part->next) known.push_back(static_cast<const T*>(part));
    }
    return known;
  }
  /// Calls f with each part. An error, as in the part's table, is reported and concerns that part alone: the others follow.
  template <class F> static void callEach(std::string_view where, F f) {
    for (auto* part : inOrder()) protect(where, [&] { f(*part); });
  }

 private:
  // A bare linked list: every file that registers a part compiles this, and a container took a fifth of the build time.
  static inline const Registered* first = nullptr;
  static inline bool changed = false;
  mutable const Registered* next;
};

/// How long an object of the client lives.
enum class Life {
  Process,  // made once, survives every restart: window, clock, files, user defaults, HTTP
  Run,      // made at each start, before updates are looked for: all that an update needs, so that it can replace faulty files
  Game,     // made when the update is done: the services of the game itself
};
struct ServiceBase : Registered<ServiceBase> {
  ServiceBase(Life life, int order, std::string_view name, void (*make)(Run&)) : Registered(order), life(life), name(name), make(make) {}
  Life life;
  std::string_view name;
  void (*make)(Run&);
};
/// const Service<Audio> audio{Life::Game, 30};
/// From then on, the<Audio>() returns the object. All objects of a run are destroyed with it, the latest first.
template <class T> struct Service : ServiceBase {
  Service(
      Life life, int order, void (*make)(Run&) = [](Run& run) { run.add<T>(); })
      : ServiceBase(life, order, reflect::typeName<T>(), make) {}
};

/// Work that the start of the game does behind the loading view, in the order of these numbers. Steps up to 0 run before the controllers
/// are made, all others after that.
/// const LoadingStep widgets{2000, "composite widgets", [] { ... }};
struct LoadingStep : Registered<LoadingStep> {
  LoadingStep(int order, std::string_view name, void (*run)()) : Registered(order), name(name), run(run) {}
  static constexpr int AllControllers = 1000;  // for steps that need the controllers: the init() of each has run by then
  std::string_view name;
  void (*run)();
};

/// Work that is done in each frame, in the order of these numbers. It must never wait for anything.
/// const FrameStep draw{FrameStep::Draw, "draw", [](double) { the<Window>().draw(); }};
struct FrameStep : Registered<FrameStep> {
  FrameStep(int order, std::string_view name, void (*run)(double delta)) : Registered(order), name(name), run(run) {}
  enum : int { Input = 100, Answers = 200, Timers = 300, Coroutines = 400, Listeners = 500, Loading = 600, Actions = 700, Draw = 900 };
  std::string_view name;
  void (*run)(double delta);
};

/// Looks for updates before the game starts, and calls the<Game>().start() once there are none left. A program without a gate starts the
/// game at once.
struct UpdateGate : Registered<UpdateGate> {
  explicit UpdateGate(void (*begin)()) : Registered(0), begin(begin) {}
  void (*begin)();
};

#pragma once
#include "base/run.h"

/// How the client is put together without a list of its parts: each part announces itself with one line beside its own code,
/// and a number says when its turn comes (the lower the earlier; equal ones in any order).
template <class T> class Registered {
 public:
  explicit Registered(int order) : order(order) {
    auto place = &first;
    while (*place && (*place)->order < order) place = &(*place)->next;
    next = *place;
    *place = this;
    changed = true;
  }
  ~Registered() {  // a part that a test announces within a function ends before the others
    auto place = &first;
    while (*place != this) place = &(*place)->next;
    *place = next;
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

 private:
  // A bare linked list: every file that announces parts compiles this, and with a container it took a fifth of the build.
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
/// The object is reached by the<Audio>() from then on and destroyed with its run, the latest first.
template <class T> struct Service : ServiceBase {
  Service(
      Life life, int order, void (*make)(Run&) = [](Run& run) { run.add<T>(); })
      : ServiceBase(life, order, reflect::typeName<T>(), make) {}
};

/// Work of the start that runs behind the loading view. Controllers are made in the order of their numbers, from 1 on.
/// const LoadingStep widgets{2000, "composite widgets", [] { ... }};
struct LoadingStep : Registered<LoadingStep> {
  LoadingStep(int order, std::string_view name, void (*run)()) : Registered(order), name(name), run(run) {}
  static constexpr int AllControllers = 1000;  // here each controller's init() has run
  std::string_view name;
  void (*run)();
};

/// A step of each frame, in the order of these numbers. None may wait for anything.
/// const FrameStep draw{FrameStep::Draw, "draw", [](double) { the<Window>().draw(); }};
struct FrameStep : Registered<FrameStep> {
  FrameStep(int order, std::string_view name, void (*run)(double delta)) : Registered(order), name(name), run(run) {}
  enum : int { Input = 100, Answers = 200, Timers = 300, Coroutines = 400, Listeners = 500, Loading = 600, Actions = 700, Draw = 900 };
  std::string_view name;
  void (*run)(double delta);
};

/// Looks for updates before the game starts and calls the<Game>().start() once there are none (left). In a program without a gate the game
/// starts at once.
struct UpdateGate : Registered<UpdateGate> {
  explicit UpdateGate(void (*begin)()) : Registered(0), begin(begin) {}
  void (*begin)();
};

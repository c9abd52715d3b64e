#include "core/run/game.h"

#include <ctime>

#include "base/log.h"
#include "core/data/settings.h"
#include "core/run/async.h"
#include "core/run/loader.h"
#include "core/run/logo.h"
#include "platform/os/clock.h"
#include "platform/os/mainqueue.h"

// clang-format off
static const Service<ErrorLog> errors{Life::Run, 0};
static const Service<TimerManager> timers{Life::Run, 10};
static const Service<EventBus> events{Life::Run, 20};
static const Service<Async> coroutines{Life::Run, 30};

static const FrameStep answers{FrameStep::Answers, "answers", [](double) { the<MainQueue>().run([](auto& fn) { protect("answer", fn); }); }};
static const FrameStep timerPass{FrameStep::Timers, "timers", [](double delta) { the<TimerManager>().update(delta); }};
static const FrameStep coroutinePass{FrameStep::Coroutines, "coroutines", [](double delta) { the<Async>().update(delta); }};
static const FrameStep listeners{FrameStep::Listeners, "listeners", [](double delta) { dispatch(Event::Frame{delta}); }};
// clang-format on

Game::Game() : frameSteps(FrameStep::inOrder()) {}
Game::~Game() { end(); }

void Game::make(Life life) {
  for (auto* service : ServiceBase::inOrder())
    if (service->life == life) protect(service->name, [&] { service->make(*run); });  // a faulty service must not prevent an update
}
void Game::begin() {
  end();
  run = std::make_unique<Run>();
  startTime = lastFrame = the<Clock>().now();
  lastWallTime = the<Clock>().wallTime();
  make(Life::Run);
}
/// Shows in the log which client wrote it, and when.
static void printBanner() {
  const std::time_t now = std::time(nullptr);
  std::array<char, 32> date{};
  std::strftime(date.data(), date.size(), "%F %T %z", std::localtime(&now));
  const auto& config = the<Config>();
  const std::string version = config.clientVersion ? std::to_string(*config.clientVersion) : "none";
  const std::string line(50, '=');
  release_print(text("%s\n  游戏世界\n  %s\n  channel %s, client version %s\n%s", line, date.data(), config.channel, version, line));
}
void Game::boot() {
  printBanner();
  begin();
  run->add<Logo>();
  auto& gates = UpdateGate::inOrder();
  if (gates.empty()) return start();
  protect("update", gates.front()->begin);
}
void Game::start() {
  load();
  the<Loader>().startLoading({}, [] { dispatch(Event::Loaded{}); });
}
/// Runs a step of building a controller, and throws if that has started a timer. Timers end when the player leaves the game, so this one
/// would be missing after the next login.
template <class F> static void refuseTimersDuring(F&& build) {
  const size_t timersBefore = the<TimerManager>().getTimerCount();
  build();
  if (the<TimerManager>().getTimerCount() > timersBefore)
    throw Error(
        "a timer was started while its controller was created, and would end with the first player's game. Start it in "
        "gameStartCallback()");
}
void Game::load() {
  make(Life::Game);
  gameStart =
      the<EventBus>().listen(eventIndex<Event::GAME_START>, this, [](void* me, const void*) { static_cast<Game*>(me)->onGameStart(); });

  const auto isBeforeControllers = [](const LoadingStep& step) { return step.order <= 0; };
  std::vector<Loader::Step> steps;
  for (auto* step : LoadingStep::inOrder())
    if (isBeforeControllers(*step)) steps.push_back({step->name, step->run});

  for (auto* row : ControllerRow::inOrder()) steps.push_back({row->name, [this, row] { initController(*row); }});
  // Controllers may use each other in init(), so it is called only when all of them exist.
  const auto initControllers = [this] {
    for (auto [name, controller] : controllers) {
      const auto init = [&] { controller->init(); };
      protect(name, [&] { refuseTimersDuring(init); });
    }
  };
  steps.push_back({"controllers", initControllers});

  for (auto* step : LoadingStep::inOrder())
    if (!isBeforeControllers(*step)) steps.push_back({step->name, step->run});
  the<Loader>().startLoading(std::move(steps));
}
/// Creates the controller. Its init() runs later, once all controllers exist.
void Game::initController(const ControllerRow& row) {
  refuseTimersDuring([&] { controllers.push_back({row.name, &row.make(*run)}); });
}
/// boot() and start() at once, without update and loading view: for tests and tools.
void Game::bootReady() {
  begin();
  load();
  the<Loader>().finish();
}
void Game::restart() { restartAsked = true; }
void Game::end() {
  if (!run) return;
  if (maybe<EventBus>()) dispatch(Event::RunEnds{});
  gameStart.reset();
  controllers.clear();
  run.reset();
}

void Game::frame() {
  const double now = the<Clock>().now();
  const double delta = now - std::exchange(lastFrame, now);
  noteSleep(delta);
  for (auto* step : frameSteps) {
    const bool isResting = inBackground && step->order > FrameStep::Input;  // the input says when the player is back
    if (!isResting) protect(step->name, [&] { step->run(delta); });
  }
  if (!restartAsked) return;
  restartAsked = false;
  reStartGame();
  boot();
}

/// A laptop that is closed sleeps without any event. Afterwards the time of day has gone on, while the clock has not: the difference counts
/// as time in the background.
void Game::noteSleep(double delta) {
  constexpr double noticed = 5;
  const double wallTime = the<Clock>().wallTime();
  const double slept = wallTime - std::exchange(lastWallTime, wallTime) - delta;
  if (inBackground || slept < noticed) return;
  dispatch(Event::EnterBackground{});
  dispatch(Event::EnterForeground{slept});
}

void Game::callAll(void (BaseController::*method)()) {
  for (auto [name, controller] : controllers) protect(name, [&] { (controller->*method)(); });
}
void Game::onGameStart() {
  std::vector<Loader::Step> steps;
  for (auto [name, controller] : controllers) steps.push_back({name, [controller] { controller->gameStartCallback(); }});
  the<Loader>().startLoading(std::move(steps));
}

void Game::applicationDidEnterBackground() {
  if (inBackground) return;
  inBackground = true;
  leftAt = the<Clock>().wallTime();
  dispatch(Event::EnterBackground{});
}
void Game::applicationWillEnterForeground() {
  if (!inBackground) return;
  inBackground = false;
  lastFrame = the<Clock>().now();
  lastWallTime = the<Clock>().wallTime();
  dispatch(Event::EnterForeground{lastWallTime - leftAt});
}

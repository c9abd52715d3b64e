#pragma once
#include "base/parts.h"
#include "core/run/controller.h"

class Widget;
namespace Event {
struct GAME_START {};       // the player is in the game world
struct EnterBackground {};  // the player left for another program
struct EnterForeground {    // and is back, this many seconds later
  double away = 0;
};
struct Loaded {};     // every controller is there: the player may log in
struct ClickWidget {  // before it does what it does
  Widget* widget = nullptr;
};
struct ClickedWidget {};  // and after it; it may be gone
struct KeyPressed {       // of a keyboard, also behind windows, but not while the player writes
  int key = 0;            // 'p', a small letter; others have the numbers of platform/widget/screen.h
};
struct KeyReleased {
  int key = 0;
};
struct Frame {
  double delta = 0;
};
struct RunEnds {};  // the last thing that a run hears: close what is open
}  // namespace Event

/// The client itself. It lives as long as the process, and builds and tears down whole runs: everything that is not the window,
/// the clock, files or the like is made anew at each restart.
class Game {
 public:
  Game();
  ~Game();
  void boot();       // a new run, up to the update gate
  void start();      // the update is done: the game's services and, behind the loading view, all controllers
  void restart();    // with the end of this frame the whole run ends and another boots
  void bootReady();  // all of it at once, without update and loading view: tests and tools
  void frame();
  void quit() { over = true; }
  bool isOver() const { return over; }
  bool isInBackground() const { return inBackground; }

  /// Told to every controller, in the order of their numbers.
  void disconnect() { tell(&BaseController::disconnect); }
  void reconnect() { tell(&BaseController::reconnect); }
  void doBackLogin() { tell(&BaseController::backLogin); }
  void reStartGame() { tell(&BaseController::reStartGame); }
  void userInfoReset() { tell(&BaseController::userInfoReset); }
  void leaveScene() { tell(&BaseController::leaveScene); }

  void applicationDidEnterBackground();
  void applicationWillEnterForeground();
  double getStartTime() const { return startTime; }  // of this run, by the clock

 private:
  void begin();
  void load();
  void make(Life life);
  void initController(const ControllerRow& row);
  void onGameStart();
  void tell(void (BaseController::*what)());
  void noteSleep(double delta);
  void end();

  std::vector<const FrameStep*> frameSteps;
  std::unique_ptr<Run> run;
  struct Made {
    std::string_view name;
    BaseController* controller;
  };
  std::vector<Made> controllers;
  std::optional<EventBus::Subscription> gameStart;
  double startTime = 0, lastFrame = 0, lastWallTime = 0, leftAt = 0;
  bool restartAsked = false, inBackground = false, over = false;
};

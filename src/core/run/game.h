#pragma once
#include "base/parts.h"
#include "core/run/controller.h"

class Widget;
namespace Event {
struct GAME_START {};       // the player is in the game world
struct EnterBackground {};  // the player left for another program
struct EnterForeground {    // the player is back after `away` seconds
  double away = 0;
};
struct Loaded {};     // every controller is there: the player may log in
struct ClickWidget {  // comes before the click does anything
  Widget* widget = nullptr;
};
struct ClickedWidget {};  // comes after the click, which may have removed the widget
struct KeyPressed {       // comes also while windows are open, but not while the player types
  int key = 0;            // a small letter such as 'p'; other keys have the numbers of platform/widget/screen.h
};
struct KeyReleased {
  int key = 0;
};
struct Frame {
  double delta = 0;
};
struct RunEnds {};  // the last event of a run: close what is open
}  // namespace Event

/// The client itself. It lives as long as the process, and builds and tears down whole runs: everything that is not the window,
/// the clock, files or the like is made anew at each restart.
class Game {
 public:
  Game();
  ~Game();
  void boot();       // begins a new run, and looks for updates
  void start();      // called when the update is done: makes the game's services and, behind the loading view, all controllers
  void restart();    // ends the whole run at the end of this frame, and boots another
  void bootReady();  // boot() and start() at once, without update and loading view: for tests and tools
  void frame();
  void quit() { over = true; }
  bool isOver() const { return over; }
  bool isInBackground() const { return inBackground; }

  /// Each of these calls the method of the same meaning in all controllers, in the order of their numbers.
  void disconnect() { callAll(&BaseController::disconnect); }
  void reconnect() { callAll(&BaseController::reconnect); }
  void doBackLogin() { callAll(&BaseController::backLogin); }
  void reStartGame() { callAll(&BaseController::reStartGame); }
  void userInfoReset() { callAll(&BaseController::userInfoReset); }
  void leaveScene() { callAll(&BaseController::leaveScene); }

  void applicationDidEnterBackground();
  void applicationWillEnterForeground();
  double getStartTime() const { return startTime; }  // when this run began, by the<Clock>().now()

 private:
  void begin();
  void load();
  void make(Life life);
  void initController(const ControllerRow& row);
  void onGameStart();
  void callAll(void (BaseController::*method)());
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

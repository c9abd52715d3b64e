#pragma once
#include "core/run/controller.h"
#include "core/ui/view.h"
#include "qngame/growth/Hero/messages.h"
#include "qngame/shared/common/Ask.h"
#include "qngame/shared/common/Events.h"
#include "qngame/world/Scene/messages.h"
#include "qngame/world/Scene/orders.h"
#include "qngame/world/Task/taskController.h"

/// Auto-battle waits while something wants a new player's attention, and then goes on with what it did.
class GuidePause : public BaseController {
 public:
  GuidePause();
  void reset() override;

  void stopRoute(double stopTime = -10);  // idle time starts at stopTime; at 5 seconds the main task is pointed to
  void startToDoTask();
  void startToDoTaskAfter(std::string_view view);  // when that view closes; at once if it isn't open
  bool isGuidingNovice() const { return guiding; }
  bool isInDanger() const;  // whether monsters are near that attack: in town they don't

 private:
  void onTask(const Ask::startToDoTask&) { startToDoTask(); }
  void onStop(const Ask::stopRoute&) { stopRoute(); }
  void onMainTask(const Event::AddMainTask&);
  void onTaskChange(const Event::TaskChange&);
  void onMap(const Event::MapChange& e);
  void onViewClosed(const Event::UICloseEnd& e);
  void goOn();
  bool guiding = false;
  std::optional<AIStata> cachedState;  // what auto-battle did before
  i64 map = 0;                         // the map where that was
  std::string_view resumesAfter{};     // the pause ends when this view closes
  Timer later;                         // waits until the spoils are gathered
};

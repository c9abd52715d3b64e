#pragma once
#include "core/run/controller.h"
#include "core/ui/view.h"
#include "qngame/growth/Hero/messages.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/world/Scene/messages.h"
#include "qngame/world/Scene/orders.h"
#include "qngame/world/Task/taskController.h"

/// Pauses auto-battle while a new player has something to read, and then continues what it did.
class GuidePause : public BaseController {
 public:
  GuidePause();
  void reset() override;

  static constexpr double usualStart = -10;
  /// Pauses auto-battle. The count of idle seconds starts at stopTime; at 5, the main task is pointed out.
  void stopRoute(double stopTime = usualStart);
  void startToDoTask();                            // ends the pause
  void startToDoTaskAfter(std::string_view view);  // waits until that view closes; if it isn't open, begins at once
  bool isGuidingNovice() const { return isPaused; }
  bool isInDanger() const;  // whether monsters that attack are near; the monsters in the town don't attack

 private:
  void onTask(const Ask::startToDoTask&) { startToDoTask(); }
  void onStop(const Ask::stopRoute&) { stopRoute(); }
  void onMainTask(const Event::AddMainTask&);
  void onTaskChange(const Event::TaskChange&);
  void onMap(const Event::MapChange& e);
  void onViewClosed(const Event::UICloseEnd& e);
  void handInTaskAfterLoot();
  bool mustFight() const;
  std::optional<AIStata> endPause();
  void setPaused(bool on);
  bool isPaused = false;
  std::optional<AIStata> cachedState;  // what auto-battle did before the pause, unless the player has gone to another map since
  i64 map = 0;                         // the player's current map
  std::string_view resumesAfter{};     // the pause ends when this view closes
  Timer later;                         // waits until the loot has been picked up
};

#pragma once
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/Can.h"
#include "qngame/world/AI/messages.h"

constexpr DailyCount expTasksOfTheDay{MODULE_TYPE_EXP_TASK};

/// The demon-slaying tasks of a day. For each of them, the player kills monsters of one kind in the field where they hunt, and gets
/// experience. taskController has the task that is under way.
struct ExpTasks {
  static constexpr i64 perDay = 10, fromLevel = 80;
  explicit ExpTasks(const PlayerFacts& who);
  i64 done;     // today
  Can canHunt;  // whether the player can do another one today
  bool operator==(const ExpTasks&) const = default;
};
/// Takes the reward of the player's task if it waits, or else leads to the monsters.
void goOnWithExpTask();

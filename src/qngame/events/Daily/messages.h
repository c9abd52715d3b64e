#pragma once
#include "core/net/message.h"
#include "qngame/shared/common/GameConsts.h"

constexpr i64 weekGoalsBadge = 101344000;
constexpr ModuleType MODULE_TYPE_WEEK_GOALS{34};
enum WeekGoalsKey : int {
  WEEK_MONDAY = 1,    // the date of the Monday on which these numbers began anew
  WEEK_CHESTS,        // a bit for each chest that was taken
  WEEK_COUNTS = 100,  // plus the id of a goal: what its count was when the week began
  WEEK_STAGES = 200,  // plus the id of a goal: how many of its stages were taken
};

namespace c2s {
struct take_week_goal {  // takes the prize for the goal's present stage
  i64 id;
};
struct take_week_chest {
  i64 id;
};
}  // namespace c2s

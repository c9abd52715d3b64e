#include "qngame/events/LTimeTarget/LTimeTarget.h"

#include "core/ui/reddot.h"
#include "qngame/shared/character/Days.h"

static const Controller<LTimeTargetController> controller{224};

LTimeTargetController::LTimeTargetController() { redDots<&LTimeTargetController::getIsCanGetAward>(this); }
bool LTimeTargetController::getIsCanGetAward(bool isSecond) {
  const Claim prize = claim(isSecond ? 2 : 1);
  const bool isUnseenGoal = prize == Claim::Locked && !opened[isSecond];
  return prize == Claim::Ready || isUnseenGoal;
}

TimedTarget::TimedTarget(const PlayerFacts& who, i64 series) {
  const i64 today = who.openDay();
  for (auto& row : nth(literal<std::vector<std::vector<TimedGoal>>>(the<ConfigManager>().handWrittenTable("LTimeTarget")), series))
    if (row.from <= today && today <= row.to) goal = &row;
  if (!goal) return;
  end = endOfOpenDay(goal->to, who);
  have = getTargetTaskPro(who, goal->req_type, {goal->req_value1}, MODULE_TYPE_TIME_LIMIT_TARGET);
  const i64 state = who.numbers(MODULE_TYPE_TIME_LIMIT_TARGET)[series];
  claim = claimOf(have >= goal->req_value && state == TIMED_OPEN, state == TIMED_TAKEN);
}

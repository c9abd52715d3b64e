/*
 * Works out which goal of a series runs on the server's current day, how far the player is and
 * whether the prize can be claimed. The controller lights a series' badge from that claim and from
 * whether its window was opened since the login.
 */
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

/// The day on which a goal begins if the table doesn't say it. Goals beyond these lists follow each other every week.
static i64 firstDayOf(i64 series, i64 id) {
  static const std::array<List, 2> days{{{1, 4, 7, 11, 15, 21, 31}, {1, 5, 9, 15}}};
  const List& known = nth(days, series);
  // For goal 6 of series 2, which has 4 known days, beyond is 2, so it begins on day 15 + 2 * 7 =
  // 29.
  const i64 beyond = std::max<i64>(0, id - i64(known.size()));
  return nth(known, id - beyond) + beyond * 7;
}
TimedTarget::TimedTarget(const PlayerFacts& who, i64 series) {
  const i64 today = who.openDay();
  for (auto& [number, row] : literalOrEmpty<std::map<i64, TimedGoal>>("LTimeTarget", series == 1 ? "X_GOAL_CFG" : "X_GOAL_CFG2")) {
    const i64 first = row.from.value_or(firstDayOf(series, number));
    // The goals come in the order of their numbers, so the first one still ahead ends the search.
    // On day 5 with the days 1, 4, 7, goal 2 is kept and lasts until day 6. If even the first goal
    // is ahead, goal stays null.
    if (first > today) {
      to = first - 1;
      break;
    }
    id = number;
    goal = &row;
    from = first;
    to = noLastDay;
  }
  if (!goal) return;
  const auto& shows = literalOrEmpty<std::map<i64, TimedGoalShow>>("LTimeTarget", series == 1 ? "VIEW_DATA" : "VIEW_DATA2");
  if (const auto own = shows.find(id); own != shows.end()) show = &own->second;
  end = endOfOpenDay(to, who);
  have = getTargetTaskPro(who, goal->req_type, {goal->req_value1.value_or(0)}, MODULE_TYPE_TIME_LIMIT_TARGET);
  const i64 state = who.numbers(MODULE_TYPE_TIME_LIMIT_TARGET)[series];
  claim = claimOf(have >= goal->req_value && state == TIMED_OPEN, state == TIMED_TAKEN);
}

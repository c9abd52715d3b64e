/*
 * Keeps two sums of spent diamonds, one for the day and one for the festival. A new day clears
 * only the day's sum and the record of its taken prizes.
 */
#include "qngame/events/ActManager/server.h"
#include "core/data/time.h"
#include "qngame/events/Festival/pages/Spending/SpendRewards.h"

namespace {
void count(ActDesk desk, ActGoal goal, i64 by) {
  if (goal != ACT_GOAL_DIAMONDS) return;
  desk.raise(SpendRewards::Today, by);
  desk.raise(SpendRewards::Total, by);
}
void beginDay(ActDesk desk) {
  desk.set(SpendRewards::Date, Time::yyyymmdd(desk.act.player->now()));
  desk.set(SpendRewards::Today, 0);
  desk.set(SpendRewards::TodayTaken, 0);
}
const ActServer steps{{"FestivalType19"}, {.day = beginDay, .did = count}};
}  // namespace

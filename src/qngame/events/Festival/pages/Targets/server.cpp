/*
 * Counts progress towards the daily goals, and the days on which all their prizes were taken.
 */
#include "qngame/events/ActManager/server.h"
#include "core/data/time.h"
#include "qngame/events/Festival/pages/Targets/DailyTargets.h"

namespace {
void countDay(ActDesk desk, const Deal& deal) {
  const bool isGift = deal.operation == DailyTargets::takeDayGift || deal.operation == DailyTargets::takeExtraGift;
  // Once all goals are taken, isDone() stays true for the day, so a gift taken then would count
  // the day again.
  if (isGift) return;
  const bool isLastGoalOfTheDay = DailyTargets(desk.act).isDone();
  if (isLastGoalOfTheDay) desk.raise(DailyTargets::Days);
}
void beginDay(ActDesk desk) {
  desk.set(DailyTargets::Date, Time::yyyymmdd(desk.act.player->now()));
  // Days and ExtraTaken are kept, as they span more than one day.
  for (i64 key : {DailyTargets::Taken, DailyTargets::DayTaken}) desk.set(key, 0);
  forgetGoals(desk.session, desk.act.module);
}
void count(ActDesk desk, ActGoal goal, i64 by) { desk.raise(goal, by); }  // a goal is counted at the key of the same number
const ActServer steps{{"FestivalType15"}, {.sold = countDay, .day = beginDay, .did = count}};
}  // namespace

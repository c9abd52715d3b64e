/*
 * Counts hunts towards spins and draws the prizes of the wheel. Both the page's request and the
 * automatic play end in spinOnce(), which stores the cell, gives the prize and writes the log;
 * only a requested spin also sends the message that shows the prize.
 */
#include "qngame/events/ActManager/server.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/events/ActManager/pages/LuckySpin/LuckySpin.h"
#include "qngame/trade/Record/server.h"

namespace {
Can spinOnce(ActDesk desk) {
  const LuckySpin now(desk.act);
  if (const Can can = now.canSpin(); !can) return can;
  List left;
  for (size_t i = 0; i < now.taken.size(); ++i)
    if (!now.taken[i]) left.push_back(i64(i) + 1);
  // The list can't be empty here: canSpin() refuses when no prize is left.
  const i64 cell = oneOf(left);
  const Goods& prize = nth(now.conf->pool, cell);
  // Cell n has bit n, so bit 0 stays unused. If cell 1 is taken (2) and cell 3 is won, the number
  // becomes 2 | 8 = 10.
  desk.set(LuckySpin::Taken, desk.act.number(LuckySpin::Taken) | i64(1) << cell);
  desk.set(LuckySpin::LastCell, cell);
  desk.raise(LuckySpin::SpinsUsed);
  const Goods won = wonBy(desk.session, prize);
  desk.give({{prize}});
  addToLog(desk.session, RECORD_TYPE_LUCKY_SPIN, {won.itemtype, won.num});
  return {};
}
Can spinAndShowPrize(ActDesk desk, i64, const std::string&) {
  if (const Can spun = spinOnce(desk); !spun) return spun;
  const Goods& prize = nth(LuckySpin(desk.act).conf->pool, desk.act.number(LuckySpin::LastCell));
  desk.session.send(s2c::open_jp_result{ITEM_GET_LUCKY_SPIN, {prize.itemtype}, {prize.num}});
  return {};
}
void count(ActDesk desk, ActGoal goal, i64 times) {
  if (goal == ACT_GOAL_HUNTS) desk.raise(LuckySpin::Hunts, times);
}
const ActServer steps{{"ActSubType_118"}, {.answers = {{i64(0), spinAndShowPrize}}, .stage = beginAnew, .play = spinOnce, .did = count}};
const Answer<c2s::lucky_spin_draw> draw{[](Session& s, const c2s::lucky_spin_draw&) { answerPage(s, "ActSubType_118", 0); }};
}  // namespace

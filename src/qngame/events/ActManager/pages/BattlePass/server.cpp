#include "qngame/events/ActManager/server.h"
#include "qngame/events/ActManager/pages/BattlePass/BattlePass.h"

namespace {
/// Hands out everything that is ready, and whatever becomes ready by that. Finding nothing is no error.
template <class R> Can takeAll(ActDesk desk, i64, const std::string&) {
  while (true) {
    const R before(desk.act);
    for (auto& deal : before.deals())
      if (isReady(deal)) desk.session.refuseUnless(desk.hand(deal.operation));
    if (R(desk.act) == before) return {};
  }
}
Can buyExp(ActDesk desk, i64 exp, const std::string&) {
  const BattlePass now(desk.act);
  if (const Can can = now.pass.canBuy(); !can) return can;
  if (exp != now.pass.missing()) return "战令经验已变化，请重试";
  if (const Can paid = desk.pay({{{Diamond, now.pass.price()}}}); !paid) return paid;
  desk.raise(desk.act.keys[BattlePass::Exp], exp);
  return {};
}
void unlock(ActDesk desk, const Payment& payment) {
  if (payment.recharge != desk.act["req_chongzhi"].number(BattlePass::usualPayment)) return;
  if (BattlePass(desk.act).unlocked) return giveDiamondsFor(desk.session, payment, paidTwice);
  desk.set(desk.act.keys[BattlePass::Unlocked], 1);
  desk.raise(desk.act.keys[BattlePass::Exp], desk.act["buy_give_exp"].number());
  Belongings(desk.session).give(BattlePass::comesAtOnce.itemtype, BattlePass::comesAtOnce.num);
}
void count(ActDesk desk, ActGoal goal, i64 by) {
  for (auto type : {desk.act.module, PassTasks::todayOf(desk.act)})
    setModule(desk.session, type, goal, moduleValue(desk.session, type, goal) + by);
}
/// Adds a task's experience to the pass when the player has taken the task's prize.
void addExperience(ActDesk desk, const Deal& deal) {
  const PassTasks now(desk.act);
  const auto row = std::ranges::find(now.rows, deal.operation, &Deal::operation);  // none if the chain has gone on to its next task
  const bool isDaily = row != now.rows.end() && row->daily;
  desk.raise(desk.act.keys[PassTasks::Exp], PassTasks::experienceOf(desk.act, isDaily));
}
const ActServer levels{{"ActSubType_1", "FestivalType10"},
                       {.answers = {{BattlePass::takeAll, takeAll<BattlePass>}, {experienceOfPass, buyExp}}, .paid = unlock}};
/// The daily tasks start again: nothing has been counted for them, and none of their prizes has been taken.
void beginDay(ActDesk desk) {
  const ModuleType today = PassTasks::todayOf(desk.act);
  setModule(desk.session, today, desk.act.keys[PassTasks::Days], 0);
  forgetGoals(desk.session, today);
}
const ActServer tasks{{"ActSubType_5", "FestivalType12"},
                      {.answers = {{BattlePass::takeAll, takeAll<PassTasks>}}, .sold = addExperience, .day = beginDay, .did = count}};
}  // namespace

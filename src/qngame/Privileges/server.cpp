/*
 * Books a recharge on the local server: raises the deposit totals, gives the diamonds, runs the
 * registered steps and marks what the goods unlock. An unknown id changes nothing.
 */
#include "localserver/recharge.h"

#include "localserver/belongings.h"
#include "localserver/modules.h"
#include "qngame/Privileges/tequanController.h"

void recharge(Session& s, i64 id) {
  const auto goods = getRecharge(id);
  if (!goods) return;
  const auto raise = [&](Deposit key, i64 by) { setModule(s, MODULE_TYPE_DEPOSIT, key, moduleValue(s, MODULE_TYPE_DEPOSIT, key) + by); };
  raise(DEPOSIT_DIAMONDS, goods->diamonds), raise(DEPOSIT_DIAMONDS_TODAY, goods->diamonds);
  raise(DEPOSIT_YUAN, goods->rmb), raise(DEPOSIT_YUAN_TODAY, goods->rmb);
  if (goods->diamonds) Belongings(s).give(Diamond, goods->diamonds);
  // Collected and sorted once, at the first recharge, then reused.
  static const auto all = OnRecharge::inOrder();
  // Runs after the totals are raised, so a step that reads them finds this payment included.
  for (auto* step : all) step->paid(s, {id, goods->rmb, goods->diamonds});

  enum Type { Cards = 2, Sponsorships = 20 };
  // Id 2003 is place 3 of type 20.
  const i64 place = id % 100;
  if (goods->type == Sponsorships) setModule(s, MODULE_TYPE_SCZL, place, SPONSORSHIP_BOUGHT);
  if (goods->type == Cards) {
    constexpr i64 day = 86400;
    const i64 now = i64(s.server.calendar.now());
    setModule(s, MODULE_TYPE_VIP_PRIVILEGE, place == 1 ? VIP_WEEK_CARD_END : VIP_MONTH_CARD_END, now + day * (place == 1 ? 7 : 30));
  }
}

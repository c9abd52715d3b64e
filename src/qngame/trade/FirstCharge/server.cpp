/*
 * Hands out a first-payment prize after working out its claim from the server's own view of the
 * player, or answers with the reason for a refusal.
 */
#include "localserver/belongings.h"
#include "localserver/modules.h"
#include "localserver/serverplayer.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/trade/FirstCharge/chongzhiController.h"

static Can take(Session& s, i64 type) {
  const auto prize = table<FirstchargePrizeData>().find(type);
  // An unknown type counts as locked, so it's refused like a prize that isn't paid for.
  const Claim claim = prize ? claimOf(*prize, ServerPlayer(s)) : Claim::Locked;
  if (claim != Claim::Ready) return claim == Claim::Taken ? "已经领取过了" : "充值金额不足";
  // Makes claimOf() yield Taken from now on, so a repeated request brings nothing.
  setModule(s, MODULE_TYPE_TOTAL_FIRST_CHARGE, type, 1);
  giveAwards(s, prize->prize_item, prize->prize_num);
  return {};
}
static const Answer<c2s::take_first_charge_prize> prize{
    [](Session& s, const c2s::take_first_charge_prize& m) { s.refuseUnless(take(s, m.type)); }};

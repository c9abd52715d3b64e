#include "qngame/events/ActManager/server.h"
#include "localserver/earned.h"
#include "localserver/serverplayer.h"
#include "qngame/events/XunbaoTZ/Investments.h"

namespace {
/// Notes the date on which the player has bought the plan that the payment was for.
const OnRecharge investment{[](Session& s, const Payment& payment) {
  const ServerPlayer player(s);
  for (auto& plan : Investments(player).plans) {
    if (plan.conf->chongzhi_type != payment.recharge) continue;
    if (plan.isBought) return giveDiamondsFor(s, payment, paidTwice);
    return setModule(s, MODULE_TYPE_INVESTMENT, plan.conf->id, Time::yyyymmdd(player.now()));
  }
}};
const Answer<c2s::take_investment_prize> rebate{[](Session& s, const c2s::take_investment_prize& m) {
  const ServerPlayer player(s);
  for (auto& plan : Investments(player).plans)
    if (plan.conf->id == m.plan && hasPlace(plan.days, m.day) && nth(plan.days, m.day) == Claim::Ready) {
      setClaimed(s, MODULE_TYPE_INVESTMENT, takenDaysKey(m.plan), m.day);
      return giveGoods(s, nth(plan.conf->list, m.day).award);
    }
  s.refuse("当前没有奖励可领取");
}};
const Earned prizes{[](const PlayerFacts& player, std::vector<EarnedPrize>& all) {
  for (auto& gift : HuntGifts(player).gifts)
    if (gift.claim == Claim::Ready) all.push_back({text("gift of the hunt %s", gift.conf->id), gift.conf->award});
}};

/// The stage of the last GiftPeriod.
struct GiftWindow {
  i64 stage = 0;
};
const Kept<GiftWindow> giftWindow{"GiftWindow"};
/// When a new stage begins, all gifts can be taken again.
const OnDay newStage{OnDay::Events, [](Session& s) {
                       const auto& periods = literalOrEmpty<std::vector<GiftPeriod>>("XunbaoTZ", "XUNBAO_YL_DATA");
                       if (periods.empty()) return;  // the table is faulty: once it is mended, nothing may be taken twice
                       const ServerPlayer player(s);
                       const auto* period = HuntGifts(player).period;
                       const i64 stage = period ? period->stage : 0;
                       i64& lastStage = s.character.part<GiftWindow>().stage;
                       if (stage == lastStage) return;
                       lastStage = stage;
                       setModule(s, MODULE_TYPE_XBXT_DATA, HUNT_GIFTS_TAKEN, 0);
                     }};
const Answer<c2s::take_hunt_treasure_gift> gift{[](Session& s, const c2s::take_hunt_treasure_gift& m) {
  const HuntGifts now(ServerPlayer{s});
  const auto gift = std::ranges::find(now.gifts, m.id, [](auto& each) { return each.conf->id; });
  if (gift == now.gifts.end()) return s.refuse("活动已结束");  // the gift was offered until midnight, just before the request came
  if (const Can can = gift->canTake(); !can) return s.refuse(can);
  setClaimed(s, MODULE_TYPE_XBXT_DATA, HUNT_GIFTS_TAKEN, m.id);
  giveGoods(s, gift->conf->award);
}};
}  // namespace

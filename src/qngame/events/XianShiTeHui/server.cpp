#include "qngame/events/ActManager/server.h"
#include "localserver/serverplayer.h"
#include "qngame/events/XianShiTeHui/XianShiTeHuiController.h"

/// Hands out a pack that was paid for, even if its day is over, and offers the next one.
static const OnRecharge pack{[](Session& s, const Payment& payment) {
  if (typeOfRecharge(payment.recharge) != LimitedPack::rechargeType) return;
  const ServerPlayer player(s);
  const i64 day = player.calendar().openDay(payment.ordered);
  const auto* const packs = limitedPacksOf(day);
  if (!packs) return giveDiamondsFor(s, payment);
  const auto sold = std::ranges::find(*packs, payment.recharge, &LimitedPack::recharge);
  if (sold == packs->end()) return giveDiamondsFor(s, payment);
  if (day == player.openDay()) {
    const i64 place = sold - packs->begin() + 1;
    const bool isBoughtAlready = place <= i64(TodaysPacks(player).bought);  // the packs of a day are sold one after the other
    if (isBoughtAlready) return giveDiamondsFor(s, payment, paidTwice);
    setModule(s, MODULE_TYPE_CHARGE_TYPE_6, PACKS_DAY, player.today());
    setModule(s, MODULE_TYPE_CHARGE_TYPE_6, PACKS_BOUGHT, place);
  }
  std::vector<Goods> goods;
  for (auto& part : sold->gift) goods.push_back({part.itemtype, part.num});
  giveGoods(s, goods);
}};

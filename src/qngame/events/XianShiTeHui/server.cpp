#include "qngame/events/ActManager/server.h"
#include "localserver/serverplayer.h"
#include "qngame/events/XianShiTeHui/XianShiTeHuiController.h"

/// Who has paid for a pack gets it, and the next one is on offer.
static const OnRecharge pack{[](Session& s, const Payment& payment) {
  const ServerPlayer player(s);
  const TodaysPacks today(player);
  constexpr i64 limitedPacks = 6;  // a type of recharge
  if (!today.packs && payment.recharge / 100 == limitedPacks) payBack(s, payment);
  if (!today.packs) return;
  const auto sold = std::ranges::find(*today.packs, payment.recharge, &LimitedPack::recharge);
  if (sold == today.packs->end()) return;
  setModule(s, MODULE_TYPE_CHARGE_TYPE_6, PACKS_DAY, player.today());
  setModule(s, MODULE_TYPE_CHARGE_TYPE_6, PACKS_BOUGHT, sold - today.packs->begin() + 1);
  for (auto& part : sold->gift) giveGoods(s, {{{part.itemtype, part.num}}});
}};

#include "qngame/events/ShaChengZhaoLing/Sponsorship.h"

#include "core/ui/reddot.h"
#include "qngame/shared/common/FeatureQuestions.h"

static const Controller<ShaChengZhaoLingController> controller{234};

ShaChengZhaoLingController::ShaChengZhaoLingController() {
  constexpr i64 badge = 100810000;
  the<RedDotManager>().addCheck(badge, [] { return ask(Ask::getSCZLIsRed{}); });
}
/// The row of RechargeConfig with the tier's price. It also buys the tier, unless the tier names another.
static constexpr i64 usualRechargeOf(i64 tier) {
  constexpr i64 sponsorships = 20;  // a type of recharge
  return rechargeId(sponsorships, tier);
}
i64 ShaChengZhaoLingController::getSCZLRmbReq(i64 tier) const { return getRecharge(usualRechargeOf(tier))->rmb; }
i64 rechargeOf(i64 tier) {
  // If the table is faulty, players must still get what they have paid for.
  const auto& row = entryOrEmpty<SponsorshipTier>("ShaChengZhaoLing", "VIP_SHOW_CONF", tier);
  return row.recharge_index.value_or(usualRechargeOf(tier));
}
const SponsorshipTier& getSponsorshipTier(i64 tier) {
  const auto& all = literal<std::map<i64, SponsorshipTier>>(the<ConfigManager>().handWrittenTable("ShaChengZhaoLing")["VIP_SHOW_CONF"]);
  const auto found = all.find(tier);
  if (found == all.end()) throw TableError(text("VIP_SHOW_CONF in ShaChengZhaoLing.table has no tier %s", tier));
  return found->second;
}
Sponsorships::Sponsorships(const PlayerFacts& who) {
  for (i64 tier = 1; tier <= sponsorshipTiers; ++tier) nth(states, tier) = who.numbers(MODULE_TYPE_SCZL)[tier];
}

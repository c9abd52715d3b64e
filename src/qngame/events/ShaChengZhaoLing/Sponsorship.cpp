#include "qngame/events/ShaChengZhaoLing/Sponsorship.h"

#include "core/ui/reddot.h"
#include "qngame/shared/common/FeatureQuestions.h"

static const Controller<ShaChengZhaoLingController> controller{234};

ShaChengZhaoLingController::ShaChengZhaoLingController() {
  the<RedDotManager>().addCheck(100810000, [] { return ask(Ask::getSCZLIsRed{}); });
}
i64 ShaChengZhaoLingController::getSCZLRmbReq(i64 tier) const {
  constexpr i64 sponsorships = 20;
  return getRecharge(sponsorships * 100 + tier)->rmb;
}
const std::vector<SponsorshipTier>& getSponsorshipTiers() {
  return literal<std::vector<SponsorshipTier>>(the<ConfigManager>().literal("ShaChengZhaoLing"));
}
Sponsorships::Sponsorships(const PlayerFacts& who) {
  for (i64 tier = 1; tier <= sponsorshipTiers; ++tier) nth(states, tier) = who.numbers(MODULE_TYPE_SCZL)[tier];
}

#include "qngame/events/ActManager/server.h"
#include "qngame/events/ShaChengZhaoLing/Sponsorship.h"

static const Answer<c2s::take_sczl_prize> prize{[](Session& s, const c2s::take_sczl_prize& m) {
  if (m.tier < 1 || m.tier > sponsorshipTiers || moduleValue(s, MODULE_TYPE_SCZL, m.tier) != SPONSORSHIP_BOUGHT)
    return s.refuse("没有可领取的奖励");
  setModule(s, MODULE_TYPE_SCZL, m.tier, SPONSORSHIP_AWARD_TAKEN);
  giveGoods(s, nth(getSponsorshipTiers(), m.tier).vip_award_table);
}};

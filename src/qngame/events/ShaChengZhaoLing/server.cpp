#include "qngame/events/ActManager/server.h"
#include "localserver/additions.h"
#include "localserver/growth.h"
#include "localserver/serverplayer.h"
#include "qngame/events/ShaChengZhaoLing/Sponsorship.h"
#include "qngame/shared/character/vip.h"

static constexpr i64 firstTier = 1;

static const Answer<c2s::take_sczl_prize> prize{[](Session& s, const c2s::take_sczl_prize& m) {
  if (m.tier < 1 || m.tier > sponsorshipTiers || moduleValue(s, MODULE_TYPE_SCZL, m.tier) != SPONSORSHIP_BOUGHT)
    return s.refuse("没有可领取的奖励");
  setModule(s, MODULE_TYPE_SCZL, m.tier, SPONSORSHIP_AWARD_TAKEN);
  giveGoods(s, nth(getSponsorshipTiers(), m.tier).vip_award_table);
}};

/// The attribute that the first tier brings, as promised by the popup at the end of a trial membership.
static const GivesAttributes ofFirstTier{[](Session& s, bool hero) {
  Attributes set;
  if (!hero && isSponsor(ServerPlayer(s), firstTier)) set[Attr::boss_holy_atk] = 2000;
  return set;
}};
/// Sponsors of the first tier pick up loot without walking to it, and so do players while they have a trial membership.
static const LootComes toSponsors{[](Session& s) {
  return isSponsor(ServerPlayer(s), firstTier) || double(moduleValue(s, MODULE_TYPE_TRIALS, TRIAL_MEMBERSHIP)) > s.server.calendar.now();
}};

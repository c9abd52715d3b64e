#include "qngame/events/ActManager/server.h"
#include "localserver/additions.h"
#include "localserver/bosses.h"
#include "localserver/goals.h"
#include "localserver/growth.h"
#include "localserver/modules.h"
#include "localserver/serverplayer.h"
#include "localserver/world.h"
#include "qngame/dungeons/BossSystem/BossMaps.h"
#include "qngame/events/ShaChengZhaoLing/Edicts.h"
#include "qngame/events/ShaChengZhaoLing/Sponsorship.h"
#include "qngame/shared/character/vip.h"
#include "qngame/shared/world/TransportUtil.h"

static constexpr i64 firstTier = 1;

static const OnRecharge sponsorship{[](Session& s, const Payment& payment) {
  for (i64 tier = 1; tier <= sponsorshipTiers; ++tier) {
    if (rechargeOf(tier) != payment.recharge) continue;
    if (isSponsor(ServerPlayer(s), tier)) return giveDiamondsFor(s, payment, paidTwice);
    setModule(s, MODULE_TYPE_SCZL, tier, SPONSORSHIP_BOUGHT);
    return updateAttributes(s);
  }
}};
static const Answer<c2s::take_sczl_prize> prize{[](Session& s, const c2s::take_sczl_prize& m) {
  if (m.tier < 1 || m.tier > sponsorshipTiers || moduleValue(s, MODULE_TYPE_SCZL, m.tier) != SPONSORSHIP_BOUGHT)
    return s.refuse("没有可领取的奖励");
  const auto awards = getSponsorshipTier(m.tier).awards();  // read first: if the table is faulty, the award can still be taken later
  setModule(s, MODULE_TYPE_SCZL, m.tier, SPONSORSHIP_AWARD_TAKEN);
  giveGoods(s, awards);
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

static const KeptNumbers edicts{MODULE_TYPE_EDICTS};
static const Answer<c2s::take_edict_task_prize> goal{[](Session& s, const c2s::take_edict_task_prize& m) {
  const ServerPlayer player(s);
  if (const Can can = TransportUtil::is_open_sys({SYS_SCZL}, player); !can) return s.refuse(can);
  const Edicts now(player);
  if (m.stage < 1 || m.stage > now.open) return s.refuse("该诏令尚未开启");
  const auto& goals = nth(now.goals, m.stage);
  const auto chosen = std::ranges::find(goals, m.target, [](auto& each) { return each.row->target; });
  if (chosen == goals.end() || chosen->claim == Claim::Locked) return s.refuse("目标尚未达成");
  if (chosen->claim == Claim::Taken) return s.refuse("奖励已领取");
  edicts.claim(s, m.stage, m.target);
  giveAwards(s, chosen->row->prize_type, chosen->row->prize_item_num);
}};

/// Goals only for the edicts: bosses of at least level 200, 300 … 1100, and those for reincarnated players.
static const CountedGoal strongBosses{103, 10}, rebirthBosses{135};
static const OnKill ofEdicts{[](Session& s, i64 monster) {
  const i64 map = World(s).getMap();
  if (!isBoss(monster) || isOwnLand(map)) return;
  for (i64 grade = 0; grade < strongBosses.types && getMonster(monster)->level >= 200 + 100 * grade; ++grade)
    countGoal(s, strongBosses + grade);
  if (const auto land = getMapDataByMapId(map); land && land->kind() == ZSBOSS) countGoal(s, rebirthBosses);
}};

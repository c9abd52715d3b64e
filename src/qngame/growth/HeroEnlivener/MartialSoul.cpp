/*
 * Works out what the soul's next star asks for and how much damage its shield takes in. The
 * constructor turns the hero's level into a single step and notes the books the player owns.
 * soulShieldOf builds that same step to get its attribute id, then raises those attributes by the
 * skill's bonus.
 */
#include "qngame/growth/HeroEnlivener/MartialSoul.h"

#include "core/data/levels.h"
#include "qngame/shared/character/Attributes.h"

namespace {
struct HeroNpData {
  i64 level, req_money, req_level, attr_id;
};
struct MagicTypeData {
  std::optional<i64> power, power_addition;
};
}  // namespace

SoulBonus soulBonusOf(i64 skillLevel) {
  const auto levels = table<MagicTypeData>().group(HeroEnlivenerConst::shielding);
  // A level without a row, such as 0, adds nothing: factor 1, recovery 0.
  if (!hasPlace(levels, skillLevel)) return {};
  const auto& row = nth(levels, skillLevel);
  // A power of 2500 gives a factor of 1.25.
  return {.factor = 1 + double(row.power.value_or(0)) / 10000, .recovery = row.power_addition.value_or(0)};
}
SoulShield soulShieldOf(const PlayerFacts& player, i64 skillLevel) {
  const i64 id = MartialSoul({player, OfHero}).steps.front().attrId;
  if (!id) return {};
  const auto attributes = getAttributeData(id, int(player.character(OfHero).job));
  if (!attributes) return {};
  const SoulBonus bonus = soulBonusOf(skillLevel);
  return {(*attributes)[Attr::max_np] * bonus.factor, (*attributes)[Attr::np_recover] + double(bonus.recovery)};
}

MartialSoul::MartialSoul(const Grower& who, const Kind&) {
  const i64 level = who.data().npLevel;
  const i64 ofJob = 10000 * who.data().job;  // each job has attributes of its own
  const auto now = rowOfLevel(table<HeroNpData>(), level);
  const auto next = table<HeroNpData>().find(level + 1);
  // Without a row the id stays 0, which soulShieldOf takes as no shield. An attr_id of 7 becomes
  // 20007 for job 2.
  Step step{.place = 1, .level = level, .attrId = now ? now->attr_id + ofJob : 0, .nextAttrId = next ? next->attr_id + ofJob : 0};
  if (!who.data().look) step.refuses("英雄未激活");
  if (next) {
    asksStage = ReqLevel::of(next->req_level).stage > 0;
    const Grower player{who.player};  // the level is asked of the player, not of the hero
    step.asksLevel(player, next->req_level, asksStage ? "转职等级不足" : "主角转生等级不足");
    step.takes(who, GoldCoin, next->req_money);
  } else {
    step.ends("已满级");
  }
  steps.push_back(std::move(step));
  // Keeps the order of the skill list, so books[i] belongs to its entry i.
  for (auto& skill : HeroEnlivenerConst::HEROENLIVENER_GOD_SKILL_INDEX) books.push_back(who.player.owned(skill.req_item_type) > 0);
}

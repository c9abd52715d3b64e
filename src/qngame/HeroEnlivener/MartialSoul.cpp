/*
 * Builds the one step of the martial soul from the row of the present level and that of the next,
 * then notes which skill books the player owns.
 */
#include "qngame/HeroEnlivener/MartialSoul.h"

#include "core/data/config.h"

namespace {
struct HeroNpData {
  i64 level, req_money, req_level, attr_id;
};
}  // namespace

MartialSoul::MartialSoul(const Grower& who, const Kind&) {
  const i64 level = who.data().npLevel, variant = 10000 * who.data().job;
  const auto now = table<HeroNpData>().find(level), next = table<HeroNpData>().find(level + 1);
  Step step{.place = 1, .level = level, .now = now ? now->attr_id + variant : 0, .next = next ? next->attr_id + variant : 0};
  if (next) {
    // The level is asked of the player, and a requirement with a stage gets its own refusal text.
    step.asks({who.player}, next->req_level, ReqLevel::of(next->req_level).stage ? "转职等级不足" : "主角转生等级不足");
    step.pays(who, GoldCoin, next->req_money);
  } else
    step.ends("已满级");
  steps.push_back(std::move(step));
  for (auto& skill : HeroEnlivenerConst::HEROENLIVENER_GOD_SKILL_INDEX) books.push_back(who.player.owned(skill.req_item_type) > 0);
}

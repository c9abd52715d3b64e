/*
 * Works out the look, stage, star and single step to the next level for one growth kind of the
 * hero.
 */
#include "qngame/Hero/Ride.h"

#include "core/data/config.h"

namespace {
struct RideData {
  i64 level, level_up_item, level_up_nums, req_level, attribute_id, skin_id;
};
const Record<s2c::hero_horse_info> horse;
const Record<s2c::hero_wings_info> wing;
}  // namespace

Ride::Ride(const Grower& who, const Kind& kind) {
  const auto rows = table<RideData>(kind.table);
  const i64 level = kind.level(who.player);
  // Level 0 borrows row 1, so there is a look to show before activation.
  const auto now = rows.find(level), next = rows.find(level + 1), shown = rows.find(std::max<i64>(level, 1));
  look = shown && shown->skin_id ? shown->skin_id : kind.look;
  // Ten levels make a stage: level 0 gives stage 1, star 0; level 10 stage 1, star 10; level 11
  // stage 2, star 1.
  stage = std::max<i64>((level + 9) / 10, 1);
  star = level ? (level - 1) % 10 + 1 : 0;

  const i64 variant = 10000 * who.data().job;
  Step step{.place = 1, .level = level, .now = now ? now->attribute_id + variant : 0, .next = next ? next->attribute_id + variant : 0};
  if (next) {
    step.pays(who, next->level_up_item, next->level_up_nums);
    step.asks(who, next->req_level, "等级不足");
  } else
    step.ends("已满级");
  steps.push_back(std::move(step));
}

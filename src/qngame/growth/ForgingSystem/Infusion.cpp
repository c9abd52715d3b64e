#include "qngame/growth/ForgingSystem/Infusion.h"

#include "core/data/levels.h"

namespace {
struct InfuseLevelData {
  i64 level, req_num, req_gold, req_money, attr_id;
};
struct CfgEtc {
  std::span<const i64> infuse_pos_types;
};
/// The attributes that a level gives in that place. Each job and each kind of place has its own.
i64 attributesOf(const Grower& who, Found<InfuseLevelData> level, i64 place) {
  if (!level) return 0;
  const i64 kindOfPlace = valueAt(constants<CfgEtc>().infuse_pos_types, size_t(place - 1));
  return level->attr_id + 10000 * who.data().job + 1000 * kindOfPlace;
}
/// The step that raises a place from that level to the next.
Step stepFrom(i64 level, i64 place, const Grower& who, const Infusion::Kind& kind) {
  const i64 shown = std::max<i64>(level, 1);  // at level 0, the page lists the attributes of level 1, each with the value 0
  const auto present = rowOfLevel(table<InfuseLevelData>(), shown);
  const auto next = table<InfuseLevelData>().find(level + 1);
  Step step{.place = place, .level = level, .attrId = attributesOf(who, present, place), .nextAttrId = attributesOf(who, next, place)};
  if (!next) {
    step.ends("已满级");
    return step;
  }
  step.takes(who, spiritStone, next->req_num);
  step.takes(who, kind.money, kind.money == YuanBao ? next->req_gold : next->req_money);
  return step;
}
}  // namespace

Infusion::Infusion(const Grower& who, const Kind& kind) : suit(who, *kind.suit) {
  const auto levels = infusionOf(who);
  for (auto& [place, item] : who.player.package(kind.worn)) steps.push_back({stepFrom(levels.at(place), place, who, kind), item});
  const bool areLevelsKnown = !levels.places.empty();  // the server sends them a moment after the pieces
  for (auto& step : steps) step.recommended = areLevelsKnown;
  if (steps.empty()) steps.emplace_back().refuses("没有装备部位，请穿戴");
}

/*
 * Builds one enhancement step for each worn zodiac piece of the player or the hero. The level
 * comes from the last message about that owner, and the position's type selects the group of rows
 * to look it up in. The current row gives the present attributes, the following one the next
 * attributes and the price.
 */
#include "qngame/growth/ForgingSystem/Zodiac.h"

#include "core/data/levels.h"

namespace {
struct SXZBAddition {  // rows are grouped by the type of position
  static constexpr std::string_view rowNumber = "level";
  i64 type, level, req_item_type, req_item_num, req_gold, req_money, attr_id;
};
struct CfgEtc {
  std::span<const i64> sxzb_addition_pos_types;
};
std::span<const SXZBAddition> rowsOf(i64 pos) {
  const auto types = constants<CfgEtc>().sxzb_addition_pos_types;
  return table<SXZBAddition>().group(valueAt(types, size_t(pos - 1), 1));
}
}  // namespace

Zodiac::Zodiac(const Grower& who, const Kind& kind) {
  for (auto& [pos, item] : who.player.package(kind.worn)) {
    const i64 level = kind.hero ? levelAt(who.player.told<s2c::hero_sx_addition_info>(), pos)
                                : levelAt(who.player.told<s2c::user_sx_addition_info>(), pos);
    const auto rows = rowsOf(pos);
    const auto now = rowOfLevel(rows, level);
    const auto next = rowAfter(rows, level);
    // An attribute id of 0 stands for a missing row, as with the next attributes at the highest
    // level.
    Step step{.place = pos, .level = level, .attrId = now ? now->attr_id : 0, .nextAttrId = next ? next->attr_id : 0};
    if (next) {
      step.takes(who, next->req_item_type, next->req_item_num);
      // The hero's price is in another column than the player's, matching the money in Kind.
      step.takes(who, kind.money, kind.hero ? next->req_money : next->req_gold);
    } else {
      step.ends("已满级");
    }
    steps.push_back({std::move(step), item});
  }
  if (steps.empty()) steps.emplace_back().refuses("没有穿戴生肖装备");
}

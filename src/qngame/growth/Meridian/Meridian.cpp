/*
 * Builds a snapshot of all channels from the levels the server has told and from the config
 * tables. The constructor goes through the tiers and their channels, looks up the rows of the
 * current and the next level, and turns the next row into the step's demands, or ends the step if
 * there is none.
 */
#include "qngame/growth/Meridian/Meridian.h"

#include "core/data/config.h"
#include "qngame/shared/item/EquipController.h"

namespace {
struct MeridiansLevelData {
  static constexpr std::string_view rowNumber = "key";
  i64 tier, key, req_level, req_money, req_yq, rate, attr_id;
};
struct CfgEtc {
  std::span<const i64> meridians_open_level;
  i64 meridians_bless_limit, meridians_bless_ratio_money;
};
/// The row of a channel's level; null for level 0 and beyond the highest.
Found<MeridiansLevelData> rowOf(i64 tier, i64 type, i64 level) {
  if (level < 1 || level > Meridian::maxLevel) return nullptr;
  const auto rows = table<MeridiansLevelData>().group(tier);
  // Keys run on through the channels of a tier, ten levels each: type 3 at level 4 has key 2 * 10
  // + 4 = 24. Without the range check above, level 11 of type 1 would find level 1 of type 2.
  const auto row = std::ranges::find(rows, (type - 1) * Meridian::maxLevel + level, &MeridiansLevelData::key);
  return row == rows.end() ? nullptr : &*row;
}
}  // namespace

i64 Meridian::opensAt(i64 tier) {
  const auto levels = constants<CfgEtc>().meridians_open_level;
  constexpr i64 never = 9999999;
  return tier <= std::ssize(levels) ? nth(levels, tier) : never;
}
i64 Meridian::fullBlessing() { return constants<CfgEtc>().meridians_bless_limit; }
// The ratio is in ten-thousandths. Multiplying first leaves the rounding down to the final
// division.
i64 Meridian::coinsForFullBlessing() { return fullBlessing() * constants<CfgEtc>().meridians_bless_ratio_money / 10000; }
Meridian::Meridian(const Grower& who, const Kind&) : suitLevel(who.player.told<s2c::meridians_suit_info>().level) {
  const auto& known = who.player.told<s2c::meridians_all_level_info>();
  for (i64 tier = 1; tier <= tiers; ++tier) {
    const bool isOpen = bool(check_level(opensAt(tier), who.data()));
    for (i64 type = 1; type <= channels; ++type) {
      const i64 order = orderOf(tier, type);
      const i64 level = within(valueBy(known.orders, known.levels, order), 0, maxLevel);
      const auto now = rowOf(tier, type, level);
      const auto next = rowOf(tier, type, level + 1);
      Step step{.place = order, .level = level, .attrId = now ? now->attr_id : 0, .nextAttrId = next ? next->attr_id : 0};
      if (next) {
        step.asksLevel(who, next->req_level, "等级不足");
        step.takes(who, GoldCoin, next->req_money);
        step.takes(who, trueQi, next->req_yq);
        step.recommended = isOpen;
      } else {
        step.ends("已满级");
      }
      total += level;
      steps.push_back({std::move(step), tier, type, next ? next->rate : 0});
    }
  }
}

#include "qngame/shared/item/Recycling.h"

#include "base/texts.h"
#include "core/data/config.h"
#include "qngame/shared/character/vip.h"
#include "qngame/shared/growth/GrowthPage.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/RuneData.h"

namespace {
struct EquipmentRecyclingData {
  std::span<const i64> target_itemtype, target_num;
  i64 start_days, require_user_level;
};
struct MaterialPages {
  i64 item_type;
  std::string_view pages;  // the growth pages that take it
};
struct FreeVipData {
  i64 recy_add_gold_rate;
};
i64 bonusOf(const PlayerFacts& player, i64 yuanbao) {
  constexpr i64 whole = 10000;
  const auto level = table<FreeVipData>().find(freeVipLevel(player));
  return level ? yuanbao * level->recy_add_gold_rate / whole : 0;
}
/// Whether the item is a material that a growth page still takes: not everything there has reached its top level.
bool isStillNeeded(const PlayerFacts& player, const MaterialPages& item) {
  return std::ranges::any_of(split(item.pages, " "), [&](std::string_view page) {
    const auto steps = stepsOfPage(player, page);
    const bool hasNothingToRaiseYet = steps.empty();  // then the material may be needed later
    return hasNothingToRaiseYet || !std::ranges::all_of(steps, &Step::top);
  });
}
}  // namespace

bool isOfNoUse(const PlayerFacts& player, i64 item_type) {
  const auto material = table<MaterialPages>().find(item_type);
  return material && !isStillNeeded(player, *material);
}
bool isRecyclable(const PlayerFacts& player, i64 item_type) {
  const auto row = table<EquipmentRecyclingData>().find(item_type);
  if (!row || player.openDay() < row->start_days) return false;
  const auto material = table<MaterialPages>().find(item_type);
  return !(material && isStillNeeded(player, *material)) && check_level(row->require_user_level, player.character(OfPlayer));
}
/// How much of each item type these items bring together, by the table alone.
static std::map<i64, i64> sumOfParts(std::span<const Item> items) {
  std::map<i64, i64> sums;
  for (auto& item : items) {
    const auto row = table<EquipmentRecyclingData>().find(item.item_type);
    if (!row) continue;
    for (auto& part : asListed(row->target_itemtype, row->target_num)) {
      sums[part.item_type] += part.item_num * std::max<i64>(1, item.item_num);
      // A rune also brings back the essence that its levels have cost.
      if (part.item_type == runeEssence && isRune(item.item_type)) sums[runeEssence] += getRuneRecycling(item);
    }
  }
  return sums;
}
std::vector<Item> getRecycleAward(const PlayerFacts& player, std::span<const Item> items) {
  auto sums = sumOfParts(items);
  if (const auto yuanbao = sums.find(YuanBao); yuanbao != sums.end()) yuanbao->second += bonusOf(player, yuanbao->second);
  std::vector<Item> award;
  for (auto [type, num] : sums)
    if (!isOfNoUse(player, type)) award.push_back({.item_type = type, .item_num = num});
  std::ranges::stable_partition(award, [](auto& item) { return item.item_type == Diamond; });
  return award;
}

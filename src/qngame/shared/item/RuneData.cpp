/*
 * Finds the table row for a rune's kind, quality and level, and takes from it the factor for
 * attributes and, summed over the levels, the essence spent.
 */
#include "qngame/shared/item/RuneData.h"

#include "core/data/config.h"

bool isRune(i64 item_type) {
  return checkTheEquipIsFitByType(item_type, ITEM_SORT_RUNE_QL, ITEM_SORT_RUNE_BH, ITEM_SORT_RUNE_ZQ, ITEM_SORT_RUNE_XW);
}
i64 runeLevel(const Item& rune) { return std::max<i64>(1, rune.exdata[ITEM_FIELD_DATA_FUWEN_LEVEL]); }

Found<FuWenUpLevelData> getRuneLevel(const RuneType& rune, i64 level) {
  const auto rows = table<FuWenUpLevelData>().group(rune.kind);
  const auto row = std::ranges::find_if(rows, [&](auto& r) { return r.quality == rune.quality && r.level == level; });
  return row == rows.end() ? nullptr : &*row;
}
double runeTimes(const RuneType& rune, i64 level) {
  const auto row = getRuneLevel(rune, level);
  return 1 + (row ? double(row->inc_base) / 10000 : 0);
}
i64 getRuneRecycling(const Item& rune) {
  i64 spent = 0;
  // Starts from the stored level, not from runeLevel(), so a rune that was never raised gives 0
  // although it counts as level 1 elsewhere.
  for (i64 level = rune.exdata[ITEM_FIELD_DATA_FUWEN_LEVEL]; level > 0; --level)
    if (const auto row = getRuneLevel(RuneType::of(rune.item_type), level)) spent += row->req_data;
  return spent;
}

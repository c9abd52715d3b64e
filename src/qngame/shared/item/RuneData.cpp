#include "qngame/shared/item/RuneData.h"

#include "core/data/config.h"

bool isRune(i64 item_type) {
  return checkTheEquipIsFitByType(item_type, ITEM_SORT_RUNE_QL, ITEM_SORT_RUNE_BH, ITEM_SORT_RUNE_ZQ, ITEM_SORT_RUNE_XW);
}
i64 runeLevel(const Item& rune) { return std::max<i64>(1, rune.exdata[ITEM_FIELD_DATA_FUWEN_LEVEL]); }

Found<FuWenUpLevelData> getRuneLevel(const RuneType& rune, i64 level) {
  constexpr std::array<size_t, 7> before{0, 0, 20, 60, 120, 200, 300};  // levels of lower qualities
  if (rune.quality < 1 || rune.quality >= i64(before.size()) || level < 1) return nullptr;
  const auto rows = table<FuWenUpLevelData>().group(rune.kind);
  const size_t place = nth(before, rune.quality + 1) + size_t(level) - 1;
  return place < rows.size() && rows[place].quality == rune.quality ? &rows[place] : nullptr;
}
double runeTimes(const RuneType& rune, i64 level) {
  const auto row = getRuneLevel(rune, level);
  return 1 + (row ? double(row->inc_base) / 10000 : 0);
}
i64 getRuneRecycling(const Item& rune) {
  i64 spent = 0;
  for (i64 level = rune.exdata[ITEM_FIELD_DATA_FUWEN_LEVEL]; level > 0; --level)
    if (const auto row = getRuneLevel(RuneType::of(rune.item_type), level)) spent += row->req_data;
  return spent;
}

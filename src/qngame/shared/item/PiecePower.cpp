/*
 * Works out what one piece gives its wearer: attribute ids, the factor on them, skill power and
 * luck. The functions that take an Item also read what is particular to that piece from its
 * exdata, such as fusion, stars and a carried piece. Those that take an item_type know only the
 * table rows of the type.
 */
#include "qngame/shared/item/PiecePower.h"

#include "core/data/config.h"
#include "core/net/message.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/SkillData.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/RuneData.h"

namespace {
struct CfgEtc {
  std::span<const i64> item_merge_level_adj;
};
}  // namespace
/// By how many percent a dragon-slayer piece raises its attributes: the last three digits of its `value`.
static i64 blessingOf(i64 item_type) {
  const auto row = getNewItemType(item_type) == ITEM_SORT_DRAGON_SLAYER ? getItemData(item_type) : nullptr;
  return row ? row->value % 1000 : 0;
}
// Percentages are added up before they multiply. Fusion level 3 reads the third entry of the
// table; if that is 10 and the blessing is 15, the factor is 1 + 25 / 100 = 1.25. Runes follow
// their own rule.
double attributeTimes(const Item& item) {
  if (isRune(item.item_type)) return runeTimes(RuneType::of(item.item_type), runeLevel(item));
  const i64 fused = item.exdata[ITEM_FIELD_DATA_MERGED_LEVEL];
  const i64 more = fused > 0 ? valueAt(constants<CfgEtc>().item_merge_level_adj, size_t(fused - 1)) : 0;
  return 1 + double(more + blessingOf(item.item_type)) / 100;
}
std::span<const GodEquipStarData> getStarRows(i64 item_type) {
  const i64 sortAndPlace = getNewItemType(item_type) * 100 + getEquipPosByItemType(item_type);  // the table's key, such as 901
  return table<GodEquipStarData>().group(sortAndPlace);
}
List attributeIdsOf(const Item& item) {
  // Only god weapons and god armour have such rows: one for each star of each level.
  const auto starRows = getStarRows(item.item_type);
  // Tier 2 with 3 stars gives step (2 - 1) * 6 + 3 + 1 = 10. The step is used as a position in the
  // group, so the table needs its rows in order and without gaps.
  const i64 row = starStep(getEquipLevelByItemType(item.item_type), item.exdata[ITEM_FIELD_DATA_GOD_STAR_LEVEL]);
  if (hasPlace(starRows, row)) return {nth(starRows, row).attr_id};
  List gains;
  const i64 carried = item.exdata[ITEM_FIELD_DATA_DRAGON_EQUIP];  // the piece that a dragon-slayer piece carries; 0 for other items
  for (const i64 type : {item.item_type, carried})
    if (const auto row = getItemData(type)) gains.insert(gains.end(), row->attribute_id.begin(), row->attribute_id.end());
  return gains;
}
i64 skillPowerOf(const Item& item) { return skillPowerOf(item.item_type) + skillPowerOf(item.exdata[ITEM_FIELD_DATA_DRAGON_EQUIP]); }
Attributes luckOf(const Item& item) {
  Attributes luck;
  luck[Attr::lucky] = double(item.exdata[ITEM_FIELD_DATA_EXPIRE_LUCKY]);
  return luck;
}

Found<EquipMagicData> getEquipMagicData(i64 item_type) { return table<EquipMagicData>().find(item_type); }
// Levels of several pieces don't add up: 2 and 3 give 3.
i64 levelOfWornSkill(const Package& worn, i64 skill) {
  i64 level = 0;
  for (auto& [place, piece] : worn)
    if (const auto magic = getEquipMagicData(piece.item_type); magic && magic->magic_type == skill)
      level = std::max(level, magic->magic_level);
  return level;
}
i64 skillPowerOf(i64 item_type) {
  const auto magic = getEquipMagicData(item_type);
  const auto skill = magic ? getSkillData(magic->magic_type, magic->magic_level) : nullptr;
  return skill ? skill->combat_power : 0;
}
i64 getFightFromItemType(i64 item_type, bool hero, std::span<const i64> attribute_id) {
  const auto row = getItemData(item_type);
  if (attribute_id.empty() && row) attribute_id = row->attribute_id;
  i64 power = skillPowerOf(item_type);
  // This item has only a type, so fusion doesn't count here. The factor applies to attributes,
  // while skill power is added once, unmultiplied.
  for (i64 id : attribute_id) power += fightCapacity(id, int(characterOf(hero).job), attributeTimes({.item_type = item_type}));
  return power;
}

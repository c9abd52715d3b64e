#include "qngame/shared/item/PiecePower.h"
#include "core/net/message.h"

#include "core/data/config.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/SkillData.h"
#include "qngame/shared/item/ItemData.h"

namespace {
struct CfgEtc {
  std::span<const i64> item_merge_level_adj;
};
}  // namespace
i64 fusionBonus(const Item& item) {
  const i64 level = item.exdata[ITEM_FIELD_DATA_MERGED_LEVEL];
  return level > 0 ? valueAt(constants<CfgEtc>().item_merge_level_adj, size_t(level - 1)) : 0;
}

Found<EquipMagicData> getEquipMagicData(i64 item_type) { return table<EquipMagicData>().find(item_type); }
i64 getBorneSkill(const Package& worn, i64 skill) {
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
  for (i64 id : attribute_id) power += fightCapacity(id, int(characterOf(hero).job));
  return power;
}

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
i64 getFightFromItemType(i64 item_type, bool hero, std::span<const i64> attribute_id) {
  const auto row = getItemData(item_type);
  if (attribute_id.empty() && row) attribute_id = row->attribute_id;
  i64 power = 0;
  for (i64 id : attribute_id) power += fightCapacity(id, int(characterOf(hero).job));
  if (const auto magic = getEquipMagicData(item_type))
    if (const auto skill = getSkillData(magic->magic_type, magic->magic_level)) power += skill->combat_power;
  return power;
}

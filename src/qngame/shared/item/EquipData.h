#pragma once
#include "base/run.h"
#include "qngame/shared/common/Item.h"

/// Suits, and what equipment is made of.

/// The package where a piece is worn. Soul bones have one for each stage.
std::optional<PackageType> packageFor(i64 item_type, bool hero = false);

/// A suit's id is its sort of equipment, which of the sort it is (two digits) and its level.
struct SuitTypeData {
  i64 id;
  std::string_view name;
  i64 attribute_id, magic_type, magic_level;  // what the whole suit gives; 0: no skill
  std::span<const i64> suit_pos;              // positions that count
  i64 equip_num;                              // pieces that complete it
};
/// The row of a job, the player's when 0, or the one that all share.
Found<SuitTypeData> getSuitEquipAttr(i64 suit, i64 job = 0);

/// How an item is made from others, by the item that comes out.
struct ItemFormulaData {
  i64 itemtype;
  std::span<const i64> req_id, req_num;
  i64 req_level, spend_money, req_value;  // requirement level, yuanbao; VIP level, of god souls the level of god power
  i64 upgrade_type, data;
  i64 begin_days, merge_times, merge_days;  // the age that the server must have
};
Found<ItemFormulaData> getItemFormulaData(i64 itemtype);
std::vector<Found<ItemFormulaData>> getItemFormuByType(i64 upgrade_type);  // those that the server is old enough for
const std::vector<Found<ItemFormulaData>>& getCommbindSkillBook();

/// How a piece becomes the next one, by the piece that there is.
struct ItemUpgradeData {
  i64 itemtype, target_itemtype;
  std::span<const i64> req_id, req_num;
  i64 req_level, spend_money;
  std::optional<i64> req_value;  // as in recipes
};
Found<ItemUpgradeData> getItemUpgradeData(i64 itemtype);
Found<ItemUpgradeData> getTargetItemUpgradeData(i64 itemtype);  // the step that ends with this piece

#pragma once
#include "base/run.h"
#include "qngame/shared/common/Item.h"

/// Suits, and what equipment is made of.

/// The package where a piece is worn. Soul bones have one for each stage.
std::optional<PackageType> packageFor(i64 item_type, bool hero = false);

/// A suit. Its id holds the sort of its pieces, a number within that sort and its level, two digits each.
struct SuitTypeData {
  i64 id;
  std::string_view name;
  i64 attribute_id;                     // the attributes that the whole suit gives
  i64 magic_type, magic_level;          // a skill that the whole suit gives, and the skill's level; 0: none
  std::span<const i64> suit_pos;        // the positions of its pieces
  i64 equip_num;                        // how many pieces complete it
  std::optional<i64> bujian_show_type;  // 1: tips list its pieces; 0: they don't
  bool listsPieces() const;             // without a value there, tips list the pieces of all suits but those of ordinary equipment
};
/// The row of a suit for that job (0: the player's), or the one that all jobs share.
Found<SuitTypeData> getSuitEquipAttr(i64 suit, i64 job = 0);

/// How an item is made from others. The key is the type of the item that is made.
struct ItemFormulaData {
  static constexpr std::string_view mayLack[] = {"req_value"};
  i64 itemtype;
  std::span<const i64> req_id, req_num;
  i64 req_level;                            // a ReqLevel
  i64 spend_money;                          // yuanbao
  i64 req_value;                            // a VIP level, or for god souls the level of god power
  i64 upgrade_type;                         // the group to which the formula belongs
  i64 data;                                 // 6: it combines skill books
  i64 begin_days, merge_times, merge_days;  // how old the server must be: its day, its merges, and the day since the last merge
};
Found<ItemFormulaData> getItemFormulaData(i64 itemtype);
std::vector<Found<ItemFormulaData>> getItemFormuByType(i64 upgrade_type);  // the formulas for which the server is old enough
const std::vector<Found<ItemFormulaData>>& getCommbindSkillBook();         // the formulas that combine skill books

/// How a piece becomes the next one. The key is the piece's type before the step.
struct ItemUpgradeData {
  i64 itemtype, target_itemtype;
  std::span<const i64> req_id, req_num;
  i64 req_level, spend_money;
  std::optional<i64> req_value;  // as in ItemFormulaData
};
Found<ItemUpgradeData> getItemUpgradeData(i64 itemtype);
Found<ItemUpgradeData> getTargetItemUpgradeData(i64 itemtype);  // the step that ends with this piece
bool isTakenByUpgrades(i64 itemtype);                           // whether some piece takes this item to rise

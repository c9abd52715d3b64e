#pragma once
#include "qngame/shared/character/Attributes.h"
#include "qngame/shared/common/Item.h"

/// How much combat power a piece gives to the player or the hero: by its attributes, or by attribute_id instead of them, and by its skill.
i64 getFightFromItemType(i64 item_type, bool hero = false, std::span<const i64> attribute_id = {});

i64 skillPowerOf(i64 item_type);  // how much combat power the item's skill alone gives

/// What a single piece gives to its wearer: its attribute ids, with those of a piece that it carries, and the factor that multiplies
/// them.
List attributeIdsOf(const Item& item);
double attributeTimes(const Item& item);
i64 skillPowerOf(const Item& item);   // with the skill of a piece that it carries
Attributes luckOf(const Item& item);  // what the luck of a blessed weapon gives

/// A step of a god weapon or god armour. Each tier has stars, and after the last star comes the next tier. The row says what the step
/// costs, and which attributes the piece then has in place of its own.
struct GodEquipStarData {
  i64 type;   // the piece's sort * 100 + its position
  i64 level;  // the number of the step, as in starStep()
  i64 req_gold, req_item_type, req_item_num, attr_id;
};
constexpr i64 godStars = 5;
constexpr i64 starStep(i64 tier, i64 star) { return (tier - 1) * (godStars + 1) + star + 1; }  // from 1
std::span<const GodEquipStarData> getStarRows(i64 item_type);                                  // empty for all other pieces

struct EquipMagicData {
  i64 itemtype, magic_type, magic_level;
};
Found<EquipMagicData> getEquipMagicData(i64 item_type);
/// Skills of rings that work by themselves now and then.
constexpr i64 stunningSkill = 56001;                   // the wearer stuns an opponent
constexpr i64 wardingSkill = 56002;                    // the wearer wards off a blow
i64 levelOfWornSkill(const Package& worn, i64 skill);  // the highest level at which a worn piece has that skill; 0: none has it

#pragma once
#include "qngame/shared/character/Attributes.h"
#include "qngame/shared/common/Item.h"

/// What a piece is worth in a fight, for the player or the hero: its attributes, or those given in their place, and the skill that it
/// bears.
i64 getFightFromItemType(i64 item_type, bool hero = false, std::span<const i64> attribute_id = {});

i64 skillPowerOf(i64 item_type);  // of that skill alone

/// What a piece as it is gives to who wears it: attributes, also those of what it carries, and by how much fusion or levels multiply them.
List gainsOf(const Item& item);
double gainTimes(const Item& item);
i64 skillPowerOf(const Item& item);
Attributes luckOf(const Item& item);  // of a blessed weapon

/// God weapons and god armours have stars, and after the last one another tier. A row says what reaching its step costs, and what the piece
/// gives then in place of its own attributes.
struct GodEquipStarData {
  i64 type, level, req_gold, req_item_type, req_item_num, attr_id;
};
constexpr i64 godStars = 5;
constexpr i64 starStep(i64 tier, i64 star) { return (tier - 1) * (godStars + 1) + star + 1; }  // from 1
std::span<const GodEquipStarData> getStarRows(i64 item_type);

struct EquipMagicData {
  i64 itemtype, magic_type, magic_level;
};
Found<EquipMagicData> getEquipMagicData(i64 item_type);
/// These work by themselves, now and then: a ring's bearer stuns whom it hits, and wards blows off.
constexpr i64 stunningSkill = 56001, wardingSkill = 56002;
i64 getBorneSkill(const Package& worn, i64 skill);  // its level; 0: no piece bears it

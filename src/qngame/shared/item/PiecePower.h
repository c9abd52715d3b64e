#pragma once
#include "qngame/shared/common/Item.h"

/// What a piece is worth in a fight, for the player or the hero: its attributes, or those given in their place, and the skill that it
/// bears.
i64 getFightFromItemType(i64 item_type, bool hero = false, std::span<const i64> attribute_id = {});

i64 skillPowerOf(i64 item_type);  // of that skill alone

/// Fused pieces give so many percent more.
i64 fusionBonus(const Item& item);

struct EquipMagicData {
  i64 itemtype, magic_type, magic_level;
};
Found<EquipMagicData> getEquipMagicData(i64 item_type);
/// These work by themselves, now and then: a ring's bearer stuns whom it hits, and wards blows off.
constexpr i64 stunningSkill = 56001, wardingSkill = 56002;
i64 getBorneSkill(const Package& worn, i64 skill);  // its level; 0: no piece bears it

#pragma once
#include "qngame/shared/growth/Step.h"

/// Weapons and clothes of the first recharge lie in the places of god weapon and god armour without belonging to their tiers. They have
/// stars of their own.
struct DragonCosTumeUpStarData {
  i64 level, pos, req_item_type, req_nums, attribute_id;
};
bool iscanOpenZZView(const Grower& who, i64 place);                  // such a piece is worn there
bool iscanUpstar(const Grower& who, i64 place);                      // and its first star can be paid
Demand getUpLZSZStarCostMetarilNum(i64 item_type, i64 lzsz_starLv);  // of all stars up to this one; nothing for other pieces

#pragma once
#include "qngame/shared/growth/Step.h"

/// Weapons and clothes of the first recharge are worn in the places of god weapon and god armour, but don't belong to their tiers. They
/// have stars of their own.
struct DragonCosTumeUpStarData {
  i64 level, pos, req_item_type, req_nums, attribute_id;
};
bool iscanOpenZZView(const Grower& who, i64 place);                  // whether such a piece is worn there
bool iscanUpstar(const Grower& who, i64 place);                      // whether one is worn there, and its first star can be paid
Demand getUpLZSZStarCostMetarilNum(i64 item_type, i64 lzsz_starLv);  // what all stars up to this one cost; nothing for other pieces

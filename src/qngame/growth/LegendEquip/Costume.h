#pragma once
#include "qngame/shared/growth/Step.h"

/// The first recharge brings a weapon and clothes. They are worn in the places of god weapon and god armour, but have stars of their own
/// instead of tiers.
struct DragonCosTumeUpStarData {
  i64 level, pos, req_item_type, req_nums, attribute_id;
};
bool iscanOpenZZView(const Grower& who, i64 place);                  // whether a piece of the first recharge is worn there
bool iscanUpstar(const Grower& who, i64 place);                      // whether the player can pay for the first star of that piece
Demand getUpLZSZStarCostMetarilNum(i64 item_type, i64 lzsz_starLv);  // price of all stars up to lzsz_starLv; nothing for other pieces

/*
 * Works out memberships, cards and sponsorship from a player's stored numbers and the privilege
 * table, and keeps no state of its own.
 */
#include "qngame/shared/character/vip.h"

#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/PlayerFacts.h"

i64 vipLevelOf(i64 score) {
  i64 level = 0;
  // Taking the maximum lets the rows stand in any order; a score below every deposit gives 0.
  for (auto& row : table<VipPrivilegeData>().all())
    if (row.deposit <= score) level = std::max(level, row.vip_level);
  return level;
}

i64 freeVipLevel(const PlayerFacts& who) { return who.numbers(MODULE_TYPE_VIP_PRIVILEGE)[VIP_FREE_LEVEL]; }
i64 vipLevelAtDoors(const PlayerFacts& who) { return std::max(freeVipLevel(who), who.character(OfPlayer).getAttr(ROLEATTRIB_VIP_LEVEL)); }
bool hasCard(const PlayerFacts& who, i64 card) {
  constexpr i64 weekCard = 1;
  // Any card other than 1 counts as the month card.
  const auto end = card == weekCard ? VIP_WEEK_CARD_END : VIP_MONTH_CARD_END;
  return double(who.numbers(MODULE_TYPE_VIP_PRIVILEGE)[end]) > who.now();
}
bool isSponsor(const PlayerFacts& who, i64 tier) { return who.numbers(MODULE_TYPE_SCZL)[tier] != 0; }

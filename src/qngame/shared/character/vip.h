#pragma once
#include "core/data/config.h"

class PlayerFacts;

/// The levels of the paid membership.
struct VipPrivilegeData {
  i64 vip_level, deposit;  // deposit: in hundredths of a yuan, like VIP_SCORE
};
i64 vipLevelOf(i64 score);

/// Other memberships and cards of the player.
i64 freeVipLevel(const PlayerFacts& who);
i64 vipLevelAtDoors(const PlayerFacts& who);       // the level that counts where a door requires VIP: the higher one of both memberships
bool hasCard(const PlayerFacts& who, i64 card);    // card: 1 for a week, 2 for a month
bool isSponsor(const PlayerFacts& who, i64 tier);  // the tier is a key of MODULE_TYPE_SCZL

#pragma once
#include "core/data/config.h"

class PlayerFacts;

/// The levels of the paid membership.
struct VipPrivilegeData {
  i64 vip_level, deposit;  // hundredths of a yuan, like the score
};
i64 vipLevelOf(i64 score);

/// What else the player has paid for.
i64 freeVipLevel(const PlayerFacts& who);          // of the free membership
i64 vipLevelAtDoors(const PlayerFacts& who);       // where a door asks for VIP, either membership opens it
bool hasCard(const PlayerFacts& who, i64 card);    // 1 of the week, 2 of the month
bool isSponsor(const PlayerFacts& who, i64 tier);  // MODULE_TYPE_SCZL

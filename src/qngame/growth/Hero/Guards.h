#pragma once
#include "qngame/growth/Hero/Ride.h"

/// Pieces that guard a mount or wings, four of each, for the player and for the hero.
struct Guard {
  ItemSort equip_type;
  PackageType package_type;
  i64 pos;
};
constexpr i64 guardPlaces = 4, SHOUHU_MAX = 10;  // stages
PackageType guardPackage(bool wing, bool hero);
std::vector<Guard> getGuards(bool hero);

/// Reaching a stage of one of them: the first is made, the others are raised from the one before.
struct GuardStage : Guard {
  i64 level = 0;  // of the piece that it is made from
  Item worn{};    // that piece, if it is worn
};
std::vector<GuardStage> getSHEquipeData(const Guard& guard);
bool isCanUpSHEquipPos(const GuardStage& stage, bool hero);
bool isCanUpSHEquipByType(const Guard& guard, bool hero);
i64 getCanUpSHEquipIndex(const Guard& guard, bool hero);  // the first stage that can be reached now; 1 without one
struct GuardChoice {
  i64 page = 1, index = 1;
};
std::optional<GuardChoice> getCanUpSHEquipPageAndIndex(bool hero);

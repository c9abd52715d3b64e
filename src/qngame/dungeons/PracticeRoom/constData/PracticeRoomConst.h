#pragma once
#include "base/base.h"

namespace PracticeRoomConst {
constexpr i64 Show_HUD_JingLi = 100;             // how many drill points light the badge
constexpr i64 Show_TASK_JINGLI = 200;            // how many drill points are worth a task that leads here (there is none yet)
constexpr i64 Max_JingLi = 1000;                 // how many drill points a player can have; only gifts go beyond that
constexpr i64 dailyPoints = 300;                 // the drill points that each new day brings by itself
constexpr i64 entranceOfDrillGrounds = 65;       // the number of the place where players choose a drill ground
constexpr i64 MRJL_OPEN_LEVEL = 1;               // how many turns of reincarnation the daily gift asks for
constexpr i64 AWARD_TYPE = 29, AWARD_NUM = 200;  // the daily gift: 200 drill points
/// How much experience a drill point gives in addition to the ground's base_exp, by the player's turns of reincarnation, from 0 on. The
/// unit is a ten-thousandth of the experience that the player gets for an award of 1 (AWARD_COUNT).
constexpr auto x_user_level_rate = [] {
  std::array<i64, 65> rates{};
  for (size_t turns = 0; turns < rates.size(); ++turns) rates[turns] = 100 * i64(turns);
  return rates;
}();
constexpr i64 firstMap = 521, lastMap = 527;
constexpr bool isDrillMap(i64 map) { return map >= firstMap && map <= lastMap; }
}  // namespace PracticeRoomConst

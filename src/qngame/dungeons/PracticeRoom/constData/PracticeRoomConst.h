#pragma once
#include "base/base.h"

namespace PracticeRoomConst {
// how many drill points it takes; Show_HUD_JingLi: to light the badge; Show_TASK_JINGLI: to show the task
constexpr i64 Show_HUD_JingLi = 100, Show_TASK_JINGLI = 200;
constexpr i64 MRJL_OPEN_LEVEL = 1;  // how many turns of reincarnation the daily gift asks for
constexpr i64 Max_JingLi = 1000;
constexpr i64 AWARD_TYPE = 29, AWARD_NUM = 200;  // the daily gift; AWARD_TYPE: its item type; AWARD_NUM: how many
constexpr auto x_user_level_rate = [] {          // how much more a drill point is worth, by the player's turns from 0 on
  std::array<i64, 65> rates{};
  for (size_t turns = 0; turns < rates.size(); ++turns) rates[turns] = 100 * i64(turns);
  return rates;
}();
constexpr i64 firstMap = 521, lastMap = 527;
constexpr bool isDrillMap(i64 map) { return map >= firstMap && map <= lastMap; }
}  // namespace PracticeRoomConst

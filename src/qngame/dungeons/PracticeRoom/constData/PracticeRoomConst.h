#pragma once
#include "base/base.h"

namespace PracticeRoomConst {
constexpr i64 Show_HUD_JingLi = 100, Show_TASK_JINGLI = 200;  // drill points from which on the badge and the task show
constexpr i64 MRJL_OPEN_LEVEL = 1;                            // from that many turns on there is a gift each day
constexpr i64 Max_JingLi = 1000;
constexpr i64 AWARD_TYPE = 29, AWARD_NUM = 200;  // the daily gift
constexpr auto x_user_level_rate = [] {          // how much a point's value rises, by turns from 0 on
  std::array<i64, 65> rates{};
  for (size_t turns = 0; turns < rates.size(); ++turns) rates[turns] = 100 * i64(turns);
  return rates;
}();
constexpr i64 firstMap = 521, lastMap = 527;
constexpr bool isDrillMap(i64 map) { return map >= firstMap && map <= lastMap; }
}  // namespace PracticeRoomConst

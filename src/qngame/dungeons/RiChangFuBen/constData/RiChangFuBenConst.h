#pragma once
#include "base/base.h"

namespace RiChangFuBenConst {
/// The maps of the material dungeons. The names of their pictures contain their places in this list, from 1.
constexpr std::array<i64, 5> FB_MAP_ID{401, 402, 403, 404, 405};
/// The monsters whose pictures stand for the floors of the experience dungeon, from the first floor on.
constexpr std::array<i64, 10> EXP_FB_MONSTERS{4190001, 4190002, 4190003, 4190004, 4190005, 4190006, 4190007, 4190008, 4190009, 4190010};
// the fire skill; LYFM_VIP_CONDITION: the VIP level that it needs; LYFM_YV_CONDITION: its price in yuanbao
constexpr i64 LYFM_VIP_CONDITION = 4, LYFM_YV_CONDITION = 28888;
constexpr i64 freeExpRuns = 2;  // runs a day; VIP levels give more
constexpr i64 expMap = 419, expNpc = 10313, materialNpc = 10324;
/// A way to claim earned experience: once for free, or several times as much for a price.
struct Claiming {
  i64 multiple, vip, price;  // price: in yuanbao
  std::string_view title;
};
constexpr Claiming claims[] = {{1, 0, 0, "领取一倍"}, {2, 1, 18888, "领取双倍"}, {3, 3, 38888, "领取三倍"}};
}  // namespace RiChangFuBenConst

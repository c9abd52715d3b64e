#pragma once
#include "base/base.h"

namespace RiChangFuBenConst {
/// The maps of the material dungeons. The names of their pictures contain their places in this list, from 1.
constexpr std::array<i64, 5> FB_MAP_ID{401, 402, 403, 404, 405};
/// The monsters whose pictures stand for the floors of the experience dungeon, from the first floor on.
constexpr std::array<i64, 10> EXP_FB_MONSTERS{4190001, 4190002, 4190003, 4190004, 4190005, 4190006, 4190007, 4190008, 4190009, 4190010};
constexpr i64 LYFM_VIP_CONDITION = 4;     // the VIP level that the fire skill needs
constexpr i64 LYFM_YV_CONDITION = 28888;  // the price of the fire skill in yuanbao
constexpr i64 freeExpRuns = 2;            // runs a day; VIP levels give more
constexpr i64 highestCleared = 0;         // in a request for a sweep: the highest floor that the player has cleared
constexpr i64 sponsorshipForSweeps = 4;   // this tier of sponsorship lets players sweep the material dungeons
constexpr i64 expMap = 419, expNpc = 10313, materialNpc = 10324;
/// A way to claim earned experience: once for free, or several times as much for a price.
struct Claiming {
  i64 multiple, vip, price;  // price: in yuanbao
  std::string_view title;
};
constexpr Claiming claims[] = {{1, 0, 0, "领取一倍"}, {2, 1, 18888, "领取双倍"}, {3, 3, 38888, "领取三倍"}};
constexpr const Claiming* bestClaim = &claims[2];  // after the run with a guide this is free, and the only way
}  // namespace RiChangFuBenConst

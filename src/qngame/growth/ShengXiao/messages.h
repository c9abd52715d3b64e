#pragma once
#include "qngame/shared/common/Item.h"

constexpr i64 zodiacSigns = 12;
constexpr PackageType zodiacPackage(bool hero) { return hero ? PACKAGE_TYPE_HERO_SXZB : PACKAGE_TYPE_SXZB; }

namespace Open {
struct ShengXiao {  // what somebody wears of the zodiac
  bool hero = false;
  std::optional<Package> packageData{};  // another player's; the own one's without it
  i64 flies = 0;                         // the sign whose piece has just come, and flies to its place
};
struct ShengXiaoActive {  // a whole suit
  i64 suittype = ITEM_SORT_SXZB, suitlv = 1;
  bool hero = false;
};
}  // namespace Open

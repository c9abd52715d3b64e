#pragma once
#include "qngame/shared/common/Item.h"

constexpr i64 zodiacSigns = 12;
constexpr PackageType zodiacPackage(bool hero) { return hero ? PACKAGE_TYPE_HERO_SXZB : PACKAGE_TYPE_SXZB; }

namespace Open {
struct ShengXiao {  // the zodiac pieces that somebody wears
  bool hero = false;
  std::optional<Package> packageData{};  // another player's pieces; none: the player's own
  i64 flies = 0;                         // the sign whose piece has just come, and flies to its place
};
struct ShengXiaoActive {  // celebrates a whole suit
  i64 suittype = ITEM_SORT_SXZB, suitlv = 1;
  bool hero = false;
};
}  // namespace Open

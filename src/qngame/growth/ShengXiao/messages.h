#pragma once
#include "qngame/shared/common/Item.h"

constexpr i64 zodiacSigns = 12;
constexpr PackageType zodiacPackage(bool hero) { return hero ? PACKAGE_TYPE_HERO_SXZB : PACKAGE_TYPE_SXZB; }

constexpr i64 idsOfSuitType = 10000;  // a suit's id is its type times this number, plus its level

namespace Open {
struct ShengXiao {  // shows somebody's zodiac pieces
  bool hero = false;
  std::optional<Package> packageData{};  // another player's pieces; if absent, the player's own
  i64 job = 0;                           // that player's job
  i64 newSign = 0;                       // the sign whose first piece flies to its place now; 0: none
};
struct ShengXiaoActive {  // celebrates a complete suit
  i64 suittype = ITEM_SORT_SXZB, suitlv = 1;
  bool hero = false;
};
}  // namespace Open

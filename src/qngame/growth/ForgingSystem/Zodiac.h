#pragma once
#include "qngame/growth/ForgingSystem/messages.h"
#include "qngame/shared/growth/Step.h"

/// Enhances worn zodiac pieces. Each position has its own level.
struct Zodiac {
  struct Kind : GrowthKind {
    PackageType worn;
    Money money;
  };
  static constexpr Kind kinds[] = {
      {{"sxqhRoleView", 100061130}, PACKAGE_TYPE_SXZB, YuanBao},
      {{"sxqhHeroView", 100062130, OfHero}, PACKAGE_TYPE_HERO_SXZB, GoldCoin},
  };
  struct Piece : Step {
    Item item;
    bool operator==(const Piece&) const = default;
  };
  std::vector<Piece> steps;  // never empty: if nothing is worn, a single step with place 0

  Zodiac(const Grower& who, const Kind& kind);
  bool operator==(const Zodiac&) const = default;
  template <class M> static i64 levelAt(const M& told, i64 pos) { return valueBy(told.poss, told.levels, pos); }
};

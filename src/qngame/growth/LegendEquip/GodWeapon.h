#pragma once
#include "qngame/shared/growth/PieceStep.h"
#include "qngame/shared/item/PiecePower.h"

/// God weapons and god armours. The player forges one and then raises it star by star. After five stars, the next step leads to the next
/// tier, without a star.
struct GodWeapon {
  struct Kind : GrowthKind {
    ItemSort sort;
    PackageType package;
    i64 position;
    int help;  // number of the page's help text
  };
  static constexpr Kind kinds[] = {
      {{"LegendSBView", 100051100}, ITEM_SORT_RXSZ, PACKAGE_TYPE_RXSZ, 1, 500},
      {{"LegendSJView", 100051200}, ITEM_SORT_RXSZ, PACKAGE_TYPE_RXSZ, 2, 501},
      {{"LegendHeroSBView", 100052100, true}, ITEM_SORT_HERO_SZ, PACKAGE_TYPE_HERO_SZ, 1, 509},
      {{"LegendHeroSJView", 100052200, true}, ITEM_SORT_HERO_SZ, PACKAGE_TYPE_HERO_SZ, 2, 510},
  };
  struct Piece : PieceStep {
    i64 star = 0;
    bool operator==(const Piece&) const = default;
  };
  std::vector<Piece> steps;  // always one
  i64 level;                 // the wearer's level, which affects the combat power of pieces

  GodWeapon(const Grower& who, const Kind& kind);
  bool operator==(const GodWeapon&) const = default;
};

/// The total price of the stars that a piece has in its current tier.
Demand getSBSJRecycling(i64 item_type, i64 star);

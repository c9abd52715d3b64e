#pragma once
#include "qngame/shared/growth/PieceStep.h"

/// The next rings and artifacts that the player can make for each place. A ring is raised while it is worn. An artifact is made of two of
/// the level below, worn or not.
struct PieceChains : Chained {
  struct Kind : GrowthKind {
    ItemSort sort;
    PackageType package;
    std::array<i64, 6> places;  // 0 ends the list
    i64 beforeMerge;            // how many of the places are shown before the server's first merge
    int help;                   // number of the page's help text
  };
  static constexpr Kind kinds[] = {
      {{"xiyouTJ", 100051420}, ITEM_SORT_SPECIAL_RING, PACKAGE_TYPE_RING, {1, 2, 7, 8, 9, 10}, 6, 512},
      {{"xiyouTJ2", 100052320, true}, ITEM_SORT_SPECIAL_RING, PACKAGE_TYPE_HERO_RING, {1, 2}, 6, 512},
      {{"xiyouTJ3", 100051430}, ITEM_SORT_SPECIAL_RING, PACKAGE_TYPE_RING, {3, 4, 5, 6}, 2, 512},
      {{"xiyouXY", 100051410}, ITEM_SORT_ZZZB, PACKAGE_TYPE_ZZZB, {1, 2, 3, 4, 5}, 6, 504},
      {{"xiyouXY2", 100052310, true}, ITEM_SORT_ZZZB, PACKAGE_TYPE_HERO_ZZZB, {1, 2, 3, 4, 5}, 6, 511},
  };
  std::vector<PieceStep> steps;

  PieceChains(const Grower& who, const Kind& kind);
  bool operator==(const PieceChains&) const = default;
};

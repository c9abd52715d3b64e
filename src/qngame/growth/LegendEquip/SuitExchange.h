#pragma once
#include "qngame/shared/growth/PieceStep.h"

/// Exchanges materials for pieces of the divine suit, guardians and the creator's equipment. The server offers more of them as the days
/// pass.
struct SuitExchange {
  struct Kind : GrowthKind {
    std::span<const i64> types;  // item types for one job; each wearer gets the pieces for their own job
    i64 moreFrom, allFrom;       // server days: six pieces are offered before moreFrom, ten before allFrom, and all from then on
    int help;                    // number of the page's help text
    std::string_view command;    // the jump command that opens the page
  };
  static constexpr std::array<i64, 16> DH_item_types{11031010, 11041010, 11051010, 11061010, 11071010, 11081010, 11091010, 11101010,
                                                     28010010, 28020010, 28030010, 28040010, 27010010, 27020010, 27030010, 27040010};
  static constexpr std::array<i64, 16> DH_item_types_Hero{9031010,  9041010,  9051010,  9061010,  9071010,  9081010,  9091010,  9101010,
                                                          28010010, 28020010, 28030010, 28040010, 27010010, 27020010, 27030010, 27040010};
  static constexpr std::array<i64, 8> DH_item_types_PanGu{30031010, 30051010, 30071010, 30091010, 30041010, 30061010, 30081010, 30101010};
  static constexpr Kind kinds[] = {
      {{"shenzhuanDH", 100051340}, DH_item_types, 3, 5, 521, "@use,3,18,1,2,4"},
      {{"shenzhuanDHHero", 100052520, true}, DH_item_types_Hero, 4, 8, 578, "@use,3,18,2,2,2"},
      {{"PanGuEquipChildView_2", 100612000}, DH_item_types_PanGu, 4, 8, 534, "@use,3,83,1,3"},
  };
  static i64 dayOf(const Kind& kind, i64 item_type);    // the first day on which the piece is offered, for any job; 0: never
  static i64 placeOf(const Kind& kind, i64 item_type);  // the piece's number in the list, from 1
  /// `place` is the number in the list. `level` says how many of the piece the player has, so that GrowthPage celebrates a new piece like a
  /// new level.
  struct Offer : PieceStep {
    bool canWear = false;  // whether the piece could be worn at once: its place is free and the level is reached
    bool operator==(const Offer&) const = default;
  };
  std::vector<Offer> steps;

  SuitExchange(const Grower& who, const Kind& kind);
  bool operator==(const SuitExchange&) const = default;
};
/// Whether the place where the piece is worn is empty.
bool getEquipItemArrow(const Grower& who, i64 item_type);

#pragma once
#include "qngame/growth/LegendEquip/messages.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/item/EquipData.h"

/// The figure of the player or the hero in god weapon and god armour: the worn ones, or else the first ones.
RoleShow dressedInGodPieces(bool hero);

/// The suit of god weapon and god armour, as somebody wears it.
struct HotBloodSuit {
  std::span<const i64> places;
  i64 level = 0;  // that all its pieces reach; 0 while one is missing
  Wearer wearer;
  const Package& worn;

  explicit HotBloodSuit(const HotBloodPieces& of, i64 suit_type = 1);
  struct Piece {
    i64 item_type;
    bool counts;
  };
  std::vector<Piece> piecesFrom(i64 level) const;                // what is worn of that level or above, and what is missing
  i64 pieceOf(i64 level) const;                                  // the suit's first piece of that level
  Found<SuitTypeData> rowOf(i64 level) const;                    // what the suit gives at that level
  static std::string namesOf(const std::vector<Piece>& pieces);  // a line each, grey where it is missing
};

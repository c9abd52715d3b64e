#pragma once
#include "qngame/growth/LegendEquip/messages.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/item/EquipData.h"

/// The figure of the player or the hero in god weapon and god armour. If one isn't worn, its first tier is shown.
RoleShow dressedInGodPieces(bool hero);

/// The suit of god weapon and god armour, for any wearer.
struct HotBloodSuit {
  std::span<const i64> places;
  i64 level = 0;  // the lowest level among its pieces; 0 while one is missing
  Wearer wearer;
  const Package& worn;

  explicit HotBloodSuit(const HotBloodPieces& of, i64 suit_type = 1);
  struct Piece {
    i64 item_type;  // the worn piece if it counts, otherwise the one that the place needs
    bool counts;    // whether the worn piece has at least the wanted level
  };
  std::vector<Piece> piecesForLevel(i64 level) const;            // one for each place of the suit
  i64 pieceOf(i64 level) const;                                  // item type of the suit's first piece at that level
  Found<SuitTypeData> rowOf(i64 level) const;                    // what the suit gives at that level
  static std::string namesOf(const std::vector<Piece>& pieces);  // one line for each piece, grey if it doesn't count
};

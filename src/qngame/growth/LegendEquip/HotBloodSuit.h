#pragma once
#include "qngame/growth/LegendEquip/messages.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/item/CalSuit.h"
#include "qngame/shared/item/EquipData.h"

/// The figure of the player or the hero in god weapon and god armour. If one isn't worn, its first tier is shown, or an ordinary piece.
enum class GodPieces { FirstIfMissing, OrdinaryIfMissing };
RoleShow dressedInGodPieces(bool hero, GodPieces which = GodPieces::FirstIfMissing);

/// The suit of god weapon and god armour, for any wearer.
struct HotBloodSuit {
  std::span<const i64> places;
  i64 level = 0;  // the lowest level among its pieces; 0 while one is missing
  Wearer wearer;
  const Package& worn;

  explicit HotBloodSuit(const HotBloodPieces& of, i64 suit_type = 1);
  PartNames namesFor(i64 level) const { return getPartNamesDefault(places, worn, level, ITEM_SORT_RXSZ, wearer); }
  i64 pieceOf(i64 level) const;                // item type of the suit's first piece at that level
  Found<SuitTypeData> rowOf(i64 level) const;  // what the suit gives at that level
};

#pragma once
#include "qngame/shared/common/Item.h"
#include "qngame/shared/item/EquipData.h"

/// Pieces of one set with a place each, from 1 on, and the suit that they make once no place is empty.
class WornSuit {
 public:
  WornSuit(const Package& worn, i64 places);
  bool isComplete() const { return std::ranges::find(levels, 0) == levels.end(); }
  i64 level() const { return std::max<i64>(1, *std::ranges::min_element(levels)); }  // the lowest level; 1 while a place is empty
  i64 count(i64 level) const {
    return std::ranges::count_if(levels, [level](i64 held) { return held >= level; });
  }
  i64 levelAt(i64 place) const {  // 0: empty, or no place of the suit
    return hasPlace(levels, place) ? nth(levels, place) : 0;
  }
  Found<SuitTypeData> suit(i64 job) const;  // the suit that is in force; none while a place is empty

 private:
  List levels;
  i64 lowest = 0;  // type of the piece with the lowest level, the first of several
};

i64 suitLevelOf(const Package& worn, ItemSort sort);  // the level that all pieces reach; 0: some are lacking

class PlayerFacts;
/// A suit's id holds the sort of its pieces, a number within that sort, and its level: 11 02 05.
ItemSort sortOfSuit(i64 suit);
constexpr i64 levelOfSuit(i64 suit) { return suit % 100; }
constexpr i64 suitAtLevel(i64 suit, i64 level) { return suit - levelOfSuit(suit) + level; }
i64 pieceOfSuit(i64 suit, i64 place);
/// The level with which a worn piece counts for suits of that sort: its own, that of the piece which a dragon-slayer piece carries, or the
/// stars of a collection's beast head. 0: it doesn't count.
i64 levelInSuit(const Item& worn, ItemSort sort);
/// All suits that the player or the hero wears whole, each at the level that all its pieces reach.
std::vector<Found<SuitTypeData>> getWholeSuits(const PlayerFacts& player, bool hero);
double blowFactorOfSuits(const PlayerFacts& player, bool hero);  // the factor by which the skills of whole suits strengthen each blow

#pragma once
#include "base/parts.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/item/BagController.h"

/// Where a piece would be worn now. Of the player and the hero, only those count who may wear it already.
BagController::Use wearableNow(const Item& item);
/// All places where the piece could be worn now: the player's before the hero's, and of a pair both hands. If a better piece takes the
/// first place, this one can still go to the next.
std::vector<BagController::Use> placesNow(const Item& item);
i64 powerGainOf(const Item& piece);  // by how much combat power would rise if the piece were put on
i64 powerGainAt(const Item& piece, const BagController::Use& place);
/// The piece as it is once it is put on in place of the worn one. A dragon-slayer piece goes over the worn one: it carries that piece, and
/// takes over all improvements made to it. Other pieces stay as they are.
Item inPlaceOf(const Item& piece, const Item& worn);
bool fitsPlace(i64 item_type, i64 place);               // whether it can be worn there; pieces for the left hand fit the right one, too
bool outranksWorn(i64 item_type, const Package& worn);  // whether a place for it is empty, or holds a piece of a lower level
/// The worn dragon-slayer piece that gains by carrying this one in place of what it carries.
Found<Item> carrierNow(const Item& piece);
bool isWantedByCarrier(const Item& piece);  // whether a worn dragon-slayer piece should carry it, now or once its level is reached
bool isBetterNow(const Item& item);         // whether it is equipment that is worth putting on
Can whyNobodyWears(const Item& item);       // why neither player nor hero can wear it, for a piece without a place in wearableNow()
/// What a sort of pieces requires of its wearer besides level and job, such as a place that has yet to open:
///   const WornOnlyIf samsara{ITEM_SORT_SAMSARA, [](const PlayerFacts& who, bool hero, i64 item_type) -> Can { ... }};
struct WornOnlyIf : Registered<WornOnlyIf> {
  using Judge = Can (*)(const PlayerFacts& who, bool hero, i64 item_type);
  WornOnlyIf(ItemSort sort, Judge judge) : Registered(sort), sort(sort), judge(judge) {}
  ItemSort sort;
  Judge judge;
};
/// Whether the player, or the hero, may wear the piece now: by job, sex and level, and by each WornOnlyIf for its sort.
Can mayWear(const PlayerFacts& who, bool hero, const Item& item);
bool isOfHeroAlone(i64 item_type);  // whether only the hero has a place for it
/// Whether the hero wears the piece, or, if nobody does, whether only the hero could. wearerOf() returns that character.
bool isHerosPiece(const Item& item);
const CharacterData& wearerOf(const Item& item);

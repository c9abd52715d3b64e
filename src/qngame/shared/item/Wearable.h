#pragma once
#include "base/parts.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/item/BagController.h"

/// Where a piece would be worn now. Of the player and the hero, only those count who may wear it already.
BagController::Use wearableNow(const Item& item);
/// All places where the piece could be worn now: the player's before the hero's, and of a pair both hands. The first places may be needed
/// for better pieces.
std::vector<BagController::Use> placesNow(const Item& item);
i64 powerGainOf(const Item& piece);  // by how much combat power would rise if the piece were put on
i64 powerGainAt(const Item& piece, const BagController::Use& place);
/// The piece as it would be in place of the worn one. A dragon-slayer piece covers the worn one: it carries that piece, and takes over all
/// improvements made to it.
Item putOver(const Item& piece, const Item& worn);
bool fitsPlace(i64 item_type, i64 place);               // what is made for the left hand also fits the right one
bool outranksWorn(i64 item_type, const Package& worn);  // whether its level is higher than that of the piece worn in one of its places
/// The worn dragon-slayer piece that gains by carrying this one in place of what it carries.
Found<Item> carrierNow(const Item& piece);
bool isWantedByCarrier(const Item& piece);  // whether a worn dragon-slayer piece should carry it, now or once its level is reached
bool isBetterNow(const Item& item);         // whether it is equipment that is worth putting on
Can whyNobodyWears(const Item& item);       // the reason, for a piece for which wearableNow() finds no place
/// What a sort of pieces requires of its wearer besides level and job, such as a place that has yet to open:
///   const WornOnlyIf samsara{ITEM_SORT_SAMSARA, [](const PlayerFacts& who, bool hero, i64 item_type) -> Can { ... }};
struct WornOnlyIf : Registered<WornOnlyIf> {
  using Judge = Can (*)(const PlayerFacts& who, bool hero, i64 item_type);
  WornOnlyIf(ItemSort sort, Judge judge) : Registered(sort), sort(sort), judge(judge) {}
  ItemSort sort;
  Judge judge;
};
Can mayWear(const PlayerFacts& who, bool hero, const Item& item);  // whether it may be worn now, by level, job and these rules
bool isOfHeroAlone(i64 item_type);                                 // whether the player has no place for it
/// Whether the hero wears the piece, or, if nobody does, whether only the hero could. wearerOf() returns that character.
bool heroWears(const Item& item);
const CharacterData& wearerOf(const Item& item);

#pragma once
#include "base/parts.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/item/BagController.h"

/// Where a piece would go now: of the player and the hero only those count who have reached its level.
BagController::Use wearableNow(const Item& item);
/// All places where it could go now: the player's before the hero's, of two hands both. Better pieces may take the first ones.
std::vector<BagController::Use> placesNow(const Item& item);
i64 gainOf(const Item& piece);  // in combat power, worn there
i64 gainAt(const Item& piece, const BagController::Use& place);
/// As it would be worn where this is now: a dragon-slayer piece goes over it, carries it, and takes on all that was made of it.
Item putOver(const Item& piece, const Item& worn);
bool fitsPlace(i64 item_type, i64 place);               // what is made for the left hand fits the right one, too
bool outranksWorn(i64 item_type, const Package& worn);  // at one of its places, by level
/// The worn dragon-slayer piece that gains by carrying this one in place of what it carries.
Found<Item> carrierNow(const Item& piece);
bool isWantedByCarrier(const Item& piece);  // now, or once its level is reached
bool isBetterNow(const Item& item);         // equipment that is worth putting on
Can whyNobodyWears(const Item& item);       // a piece for which wearableNow() knows no place
/// What a sort asks of its wearer beside level and job, such as a place that has yet to open:
///   const WornOnlyIf samsara{ITEM_SORT_SAMSARA, [](const PlayerFacts& who, bool hero, i64 item_type) -> Can { ... }};
struct WornOnlyIf : Registered<WornOnlyIf> {
  using Judge = Can (*)(const PlayerFacts& who, bool hero, i64 item_type);
  WornOnlyIf(ItemSort sort, Judge judge) : Registered(sort), sort(sort), judge(judge) {}
  ItemSort sort;
  Judge judge;
};
Can mayWear(const PlayerFacts& who, bool hero, const Item& item);  // now, by all of that
bool isOfHeroAlone(i64 item_type);                                 // the player has no place for it
/// Who wears a piece, or could: the hero where it is made for him alone.
bool heroWears(const Item& item);
const CharacterData& wearerOf(const Item& item);

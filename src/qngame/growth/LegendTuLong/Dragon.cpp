#include "qngame/growth/LegendTuLong/Dragon.h"

#include "qngame/shared/item/EquipData.h"

/// Splits a number such as 1002003 into 3, 2 and 1. No piece has a number of more than nine digits; further ones would be left out.
std::array<i64, 3> splitStr(i64 value) {
  while (value > 999'999'999) value /= 10;
  return {value % 1000, value / 1000 % 1000, value / 1'000'000};
}

/// For a bracelet or ring, the place on the wearer's other hand; for all other pieces, the place itself.
static i64 placeOnOtherHand(i64 position) {
  if (isTwoParts(position)) return position + 1;
  return isTwoParts(position - 1) ? position - 1 : position;
}
/// Whether a badge may invite the player to raise a piece of that level, or at level 0 to make the first one. The level must be the last
/// one to which the player has raised such a piece. For bracelets and rings, the last level on the other hand will do, too.
bool checkCanUpLvel(const PlayerFacts& player, i64 position, i64 level) {
  const bool isFirstPiece = level <= 1;  // still to be made, or made but never raised
  const auto isLastLevelAt = [&](i64 place) {
    const i64 lastRaisedTo = player.numbers(MODULE_TYPE_DRAGON_EQUIP_DATA)[place];
    return lastRaisedTo ? level == lastRaisedTo : isFirstPiece;
  };
  return isLastLevelAt(position) || isLastLevelAt(placeOnOtherHand(position));
}
Found<Item> wornDragon(const Grower& who, i64 place) {
  const auto worn = who.worn(dragonPackage(who.hero), place);
  return worn && getNewItemType(worn->item_type) == ITEM_SORT_DRAGON_SLAYER ? worn : nullptr;
}
List getMakeablePlaces(const PlayerFacts& player) { return player.calendar().mergeCount > 0 ? List{3, 6, 5, 4, 8, 9} : List{3, 6, 5}; }

/// How many of the piece the player has, worn or in the bag. The page shows this number as the level of the step that makes one. It is 0
/// for the hero, who wears a new piece at once.
static i64 countOf(const Grower& who, i64 item_type) {
  if (who.hero) return 0;
  i64 count = who.player.owned(item_type);
  for (auto& [place, item] : who.player.package(dragonPackage(OfPlayer)))
    if (item.item_type == item_type) ++count;
  return count;
}
/// The highest dragon-slayer piece in the bag for that place; null if there is none. Once the left hand wears a bracelet or ring, further
/// ones that are made for it go to the right hand.
static Found<Item> bestInBag(const Grower& who, i64 place) {
  const i64 left = place - 1;
  const bool isNextHand = isTwoParts(left) && wornDragon(who, left);
  Found<Item> best;
  for (auto& [cell, item] : who.player.package(PACKAGE_TYPE_NORMAL)) {
    const i64 madeFor = getEquipPosByItemType(item.item_type);
    const bool fits = getNewItemType(item.item_type) == ITEM_SORT_DRAGON_SLAYER && (madeFor == place || (isNextHand && madeFor == left));
    if (fits && (!best || getEquipLevelByItemType(item.item_type) > getEquipLevelByItemType(best->item_type))) best = &item;
  }
  return best;
}
/// The dragon-slayer piece that is worn in that place, or a better one for it in the bag; null if there is neither.
static Found<Item> bestOwned(const Grower& who, i64 place) {
  const auto worn = wornDragon(who, place), inBag = bestInBag(who, place);
  const bool isWornBetter = worn && (!inBag || getEquipLevelByItemType(worn->item_type) >= getEquipLevelByItemType(inBag->item_type));
  return isWornBetter ? worn : inBag;
}
DragonPiece stepOfFirstDragon(const Grower& who, i64 place) {
  const i64 first = getTheLegendEquipIdByRules(ITEM_SORT_DRAGON_SLAYER, place, 1, who.wearer());
  DragonPiece piece{stepOfTarget(who, dragonPackage(who.hero), place, first)};
  piece.level = countOf(who, first);  // the page shows how many the player has
  // Once the left hand has a bracelet or ring, a new one is for the right hand.
  const i64 hand = isTwoParts(place) && wornDragon(who, place) ? place + 1 : place;
  piece.recommended = !bestOwned(who, hand);
  constexpr i64 notMadeYet = 0;
  const bool mayHaveBadge = checkCanUpLvel(who.player, place, notMadeYet);  // the player may have had better pieces
  piece.flashes = piece.invites() && mayHaveBadge;
  return piece;
}
DragonPiece stepOfDragon(const Grower& who, i64 place) {
  const auto worn = wornDragon(who, place);
  if (!worn) return stepOfFirstDragon(who, place);
  DragonPiece piece{stepOfPlace(who, ITEM_SORT_DRAGON_SLAYER, dragonPackage(who.hero), place)};
  const bool mayHaveBadge = checkCanUpLvel(who.player, place, piece.level);  // only at the level that the player last reached
  piece.flashes = piece.isReady() && mayHaveBadge;
  return piece;
}

DragonForge::DragonForge(const Grower& who, const Kind& kind) {
  if (kind.makes)
    for (i64 place : getMakeablePlaces(who.player)) steps.push_back(stepOfFirstDragon(who, place));
  else
    for (auto& part : LegendTuLongConst::TL_EQUIP_FUSION_LIST)
      if (wornDragon(who, part.bagPos)) steps.push_back(stepOfDragon(who, part.bagPos));
  if (steps.empty()) steps.emplace_back().refuses("尚未穿戴屠龙装备");
}
/// Whether the hero's page offers the first piece for that place: its formula must be in group 7, which holds only these, and the server
/// must be old enough for it.
static bool isOfferedToHero(const Grower& hero, i64 place) {
  constexpr i64 group = 7;
  const auto row = getItemFormulaData(getTheLegendEquipIdByRules(ITEM_SORT_DRAGON_SLAYER, place, 1, hero.wearer()));
  return row && row->upgrade_type == group && hero.player.openDay() >= row->merge_days;
}
static DragonPiece stepOfHerosArms(const Grower& hero, i64 place) {
  if (!wornDragon(hero, place) && !isOfferedToHero(hero, place)) {
    DragonPiece none;
    none.place = place;
    none.refuses("请选中道具");
    return none;
  }
  auto piece = stepOfDragon(hero, place);
  const bool wasMadeBefore = hero.player.numbers(MODULE_TYPE_FORMULE_DATA).claimed(FORMULA_HERO_DRAGON, place);
  const bool isMadeAgain = !piece.isWorn() && wasMadeBefore;
  piece.flashes = piece.invites() && !isMadeAgain;  // once it was made, no badge invites to make it again
  return piece;
}
/// The player's page only makes first pieces, which the smith then raises.
static DragonPiece stepOfPlayersArms(const Grower& player, i64 place) {
  auto piece = stepOfFirstDragon(player, place);
  piece.flashes = piece.invites();
  return piece;
}
DragonArms::DragonArms(const Grower& who, const Kind& kind) {
  for (i64 place : {POSITION_WEAPON, POSITION_ARMOR})
    steps.push_back(kind.hero ? stepOfHerosArms(who, place) : stepOfPlayersArms(who, place));
}
DragonSet::DragonSet(const Grower& who, const Kind&) {
  for (auto& part : LegendTuLongConst::TL_EQUIP_FUSION_LIST) {
    const bool wearsOne = bool(wornDragon(who, part.bagPos));
    const auto inBag = wearsOne ? nullptr : bestInBag(who, part.bagPos);
    steps.push_back(inBag ? DragonPiece{stepInBag(who, *inBag)} : stepOfDragon(who, part.bagPos));
    steps.back().place = part.bagPos;               // otherwise a piece that is made for the left hand would have that place
    steps.back().flashes = steps.back().invites();  // on this page, it doesn't matter where the player stopped
  }
}
DragonStages::DragonStages(const Grower& who, const Kind&) {
  constexpr i64 highest = 10;
  for (auto& part : LegendTuLongConst::TL_EQUIP_FUSION_LIST) {
    const auto best = bestOwned(who, part.bagPos);
    const i64 reached = best ? getEquipLevelByItemType(best->item_type) : 0;
    const i64 position = best ? getEquipPosByItemType(best->item_type) : part.bagPos;  // the right hand also wears pieces for the left one
    for (i64 stage = 1; stage <= highest; ++stage) {
      const i64 type = getTheLegendEquipIdByRules(ITEM_SORT_DRAGON_SLAYER, position, stage, who.wearer());
      auto step = stepOfTarget(who, dragonPackage(who.hero), part.bagPos, type);
      step.place = entryOf(part.bagPos, stage);
      step.level = stage <= reached;
      if (step.level) {  // nothing more is taken for such a stage: a new piece would be worse
        step.demands.clear();
        step.refuses("已拥有该装备");
      }
      steps.push_back(std::move(step));
    }
  }
}

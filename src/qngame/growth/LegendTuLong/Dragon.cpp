#include "qngame/growth/LegendTuLong/Dragon.h"

std::array<i64, 3> splitStr(i64 value) {
  while (value > 999'999'999) value /= 10;
  return {value % 1000, value / 1000 % 1000, value / 1'000'000};
}

static i64 twinOf(i64 position) { return isTwoParts(position) ? position + 1 : isTwoParts(position - 1) ? position - 1 : position; }
bool checkCanUpLvel(const PlayerFacts& player, i64 position, i64 level) {
  const auto& reached = player.numbers(MODULE_TYPE_DRAGON_EQUIP_DATA);
  return std::ranges::any_of(std::array{position, twinOf(position)},
                             [&](i64 place) { return reached[place] == level || (!reached[place] && level == 1); });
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
  for (auto& [place, item] : who.player.package(dragonPackage(who.hero))) count += item.item_type == item_type;
  return count;
}
/// Whether a dragon-slayer piece is worn in that place. For bracelets and rings, both hands must wear one.
static bool hasDragon(const Grower& who, i64 place) { return wornDragon(who, place) && wornDragon(who, twinOf(place)); }
DragonPiece makeDragon(const Grower& who, i64 place) {
  const i64 first = getTheLegendEquipIdByRules(ITEM_SORT_DRAGON_SLAYER, place, 1, who.wearer());
  DragonPiece piece{stepOfTarget(who, dragonPackage(who.hero), first)};
  piece.level = countOf(who, first);
  piece.recommended = !hasDragon(who, place) && !who.player.owned(first);
  piece.calls = piece.invites() && checkCanUpLvel(who.player, place, 0);
  return piece;
}
DragonPiece stepOfDragon(const Grower& who, i64 place) {
  const auto worn = wornDragon(who, place);
  if (!worn) return makeDragon(who, place);
  DragonPiece piece{stepOfPlace(who, ITEM_SORT_DRAGON_SLAYER, dragonPackage(who.hero), place)};
  piece.calls = piece.isReady() && checkCanUpLvel(who.player, place, piece.level);
  return piece;
}

DragonForge::DragonForge(const Grower& who, const Kind& kind) {
  if (kind.makes)
    for (i64 place : getMakeablePlaces(who.player)) steps.push_back(makeDragon(who, place));
  else
    for (auto& part : LegendTuLongConst::TL_EQUIP_FUSION_LIST)
      if (wornDragon(who, part.bagPos)) steps.push_back(stepOfDragon(who, part.bagPos));
  if (steps.empty()) steps.emplace_back().refuses("尚未穿戴屠龙装备");
}
DragonArms::DragonArms(const Grower& who, const Kind& kind) {
  for (i64 place : {POSITION_WEAPON, POSITION_ARMOR}) {
    auto piece = kind.hero ? stepOfDragon(who, place) : makeDragon(who, place);
    const bool made = who.player.numbers(MODULE_TYPE_FORMULE_DATA).claimed(FORMULA_HERO_DRAGON, place);
    piece.calls = piece.invites() && (!kind.hero || piece.isWorn() || !made);
    steps.push_back(std::move(piece));
  }
}
DragonSet::DragonSet(const Grower& who, const Kind&) {
  for (auto& part : LegendTuLongConst::TL_EQUIP_FUSION_LIST) {
    steps.push_back(stepOfDragon(who, part.bagPos));
    steps.back().calls = steps.back().invites();
  }
}

#include "qngame/shared/growth/PieceStep.h"

#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/EquipData.h"

static PieceStep raising(const Grower& who, const Item& piece) {
  const auto row = getItemUpgradeData(piece.item_type);
  const i64 made = row ? row->target_itemtype : piece.item_type;
  return {stepOfPiece(who, piece), piece, made, piece.package_type};
}
static PieceStep making(const Grower& who, PackageType package, i64 item_type) {
  const i64 place = getEquipPosByItemType(item_type);
  PieceStep step{stepOfFormula(who, item_type), {.item_type = item_type, .grid = place, .package_type = package}, item_type, package};
  step.place = place;
  return step;
}
PieceStep stepOfPlace(const Grower& who, ItemSort sort, PackageType package, i64 place) {
  if (const auto worn = who.worn(package, place)) return raising(who, *worn);
  return making(who, package, getTheLegendEquipIdByRules(sort, place, 1, who.wearer()));
}
PieceStep stepInBag(const Grower& who, const Item& piece) {
  PieceStep step = raising(who, piece);
  step.place = step.item.grid = getEquipPosByItemType(piece.item_type);  // instead of its cell in the bag
  return step;
}
/// A piece of that type in the bag. Of several, it is the last one: raising it takes the others as material. If there is none, or such
/// pieces don't rise in the bag, returns one without an item_id.
static Item pieceToRaiseInBag(const PlayerFacts& player, i64 item_type) {
  Item piece{.item_type = item_type};
  if (!risesInBag(item_type)) return piece;
  for (auto& [cell, item] : player.package(PACKAGE_TYPE_NORMAL))
    if (item.item_type == item_type) piece = item;
  return piece;
}
PieceStep stepOfTarget(const Grower& who, PackageType package, i64 place, i64 item_type) {
  if (getItemFormulaData(item_type)) return making(who, package, item_type);
  constexpr i64 oneLevel = 10;  // by which the types of a piece differ from level to level
  const i64 typeBelow = item_type - oneLevel;
  const auto worn = who.worn(package, place);
  if (worn && worn->item_type == typeBelow) return raising(who, *worn);

  const Item inBag = pieceToRaiseInBag(who.player, typeBelow);
  PieceStep step = stepInBag(who, inBag);
  if (!inBag.item_id) step.refuses("请先获得上一阶装备");
  return step;
}
std::vector<PieceStep> stepsOfPlaces(const Grower& who, ItemSort sort, PackageType package, i64 places) {
  std::vector<PieceStep> steps;
  for (i64 place = 1; place <= places; ++place) steps.push_back(stepOfPlace(who, sort, package, place));
  return steps;
}

List materialsOf(const Step& step) {
  std::map<i64, i64> items;
  for (auto& d : step.demands)
    if (d.itemtype && !isMoney(d.itemtype)) items[d.itemtype] += d.paid();
  return the<BagController>().getItemsByIdCount(items);
}
void sendPieceStep(const PieceStep& step, bool hero) {
  constexpr i64 times = 1;
  if (step.isWorn())
    send<c2s::item_upgrade>(i64(step.package), step.item.item_id, materialsOf(step), hero);
  else
    send<c2s::item_formula>(step.item.item_type, materialsOf(step), times, hero);
}

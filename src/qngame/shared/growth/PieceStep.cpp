#include "qngame/shared/growth/PieceStep.h"

#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/EquipData.h"

PieceStep stepOfPlace(const Grower& who, ItemSort sort, PackageType package, i64 place) {
  if (const auto worn = who.worn(package, place)) {
    const auto row = getItemUpgradeData(worn->item_type);
    return {stepOfPiece(who, *worn), *worn, row ? row->target_itemtype : worn->item_type, package};
  }
  const i64 first = getTheLegendEquipIdByRules(sort, place, 1, who.wearer());
  PieceStep step{stepOfFormula(who, first), {.item_type = first, .grid = place, .package_type = package}, first, package};
  step.place = place;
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
    if (d.itemtype && !isMoney(d.itemtype)) items[d.itemtype] += d.need;
  return the<BagController>().getItemsByIdCount(items);
}
void sendPieceStep(const PieceStep& step, bool hero) {
  if (step.isWorn())
    send<c2s::item_upgrade>(i64(step.package), step.item.item_id, materialsOf(step), hero);
  else
    send<c2s::item_formula>(step.item.item_type, materialsOf(step), i64(1), hero);
}

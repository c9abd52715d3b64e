/*
 * Builds the steps of one page, either from the places of a mount or wings, or from the worn combo
 * set when kind.ride is null. If nothing is left to list, a single step carries the reason as its
 * text.
 */
#include "qngame/growth/Hero/AssistPieces.h"

AssistPieces::AssistPieces(const Grower& who, const Kind& kind) {
  if (kind.ride)
    addOfRide(who, *kind.ride);
  else
    addOfComboSet(who);
  if (kind.lackTitle == NameOfMaterial)
    for (auto& piece : steps) piece.nameWhatIsLacking();  // on other pages, refusals use general words
  if (!steps.empty()) return;
  // Nine pieces at their top and an empty place also leave the list empty, but `full` is then 9,
  // and the second text is used.
  const bool isWholeSetAtTop = full == comboPlaces;
  if (isWholeSetAtTop)
    steps.emplace_back().ends("已满级");
  else
    steps.emplace_back().refuses("尚未穿戴合击装备");
}
void AssistPieces::addOfRide(const Grower& who, const RideKind& ride) {
  const i64 level = ride.state(who.player).level;
  for (auto& step : stepsOfPlaces(who, ride.sort(), ride.pieces, assistPlaces)) {
    const auto opening = assistEquip_checkOpen(step.place, level);
    Piece piece{std::move(step), text("%s%s%s阶", ride.owner(), ride.name(), opening.stage), opening.open};
    // A piece at its top has nothing left to raise, so a closed place adds no refusal to it.
    if (!piece.isOpen && !piece.top) piece.refuses("等级不足，无法合成");
    steps.push_back(std::move(piece));
  }
}
void AssistPieces::addOfComboSet(const Grower& who) {
  for (auto& step : stepsOfPlaces(who, ITEM_SORT_HJZB, PACKAGE_TYPE_HJZB, comboPlaces)) {
    if (!step.isWorn()) continue;
    if (step.top) {
      ++full;
      continue;
    }
    Piece piece{std::move(step)};
    if (const auto& level = piece.levelAsked(); level.need) {
      piece.opens = text("主角%s", level.levelText);
      piece.isOpen = level.met();
    }
    steps.push_back(std::move(piece));
  }
}

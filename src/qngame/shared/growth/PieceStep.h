#pragma once
#include "qngame/shared/growth/Step.h"

/// A place where pieces of one sort are worn: the piece rises to the next one, and an empty place has its first piece made.
struct PieceStep : Step {
  Item item;     // worn, or the first piece of the place: then it has no item_id
  i64 made = 0;  // what comes of the step; the worn piece itself at its top level
  PackageType package{};
  bool isWorn() const { return item.item_id; }
  bool operator==(const PieceStep&) const = default;
};
PieceStep stepOfPlace(const Grower& who, ItemSort sort, PackageType package, i64 place);
/// Artifacts are raised where they are, other pieces while they are worn.
inline bool risesInBag(i64 item_type) { return checkTheEquipIsFitByType(item_type, ITEM_SORT_ZZZB, ITEM_SORT_LWZB); }
/// The step that ends with this piece: its own recipe, or else the raising of the piece one level below, which must be worn. Artifacts
/// rise in the bag as well.
PieceStep stepOfTarget(const Grower& who, PackageType package, i64 item_type);
std::vector<PieceStep> stepsOfPlaces(const Grower& who, ItemSort sort, PackageType package, i64 places);  // 1 to so many

/// Asks the server for it, with all that it takes.
void sendPieceStep(const PieceStep& step, bool hero);
List materialsOf(const Step& step);  // stacks of the bag that cover its items

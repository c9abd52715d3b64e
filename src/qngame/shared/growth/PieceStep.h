#pragma once
#include "qngame/shared/growth/Step.h"

/// The step of a place where pieces of one sort are worn: it turns the worn piece into the next one, or makes the first piece for an empty
/// place.
struct PieceStep : Step {
  Item item;     // the worn piece; for an empty place the first one, without an item_id
  i64 made = 0;  // type of the piece that the step brings; at the top level, that of the worn one
  PackageType package{};
  bool isWorn() const { return item.item_id; }
  bool operator==(const PieceStep&) const = default;
};
PieceStep stepOfPlace(const Grower& who, ItemSort sort, PackageType package, i64 place);
/// Whether the piece is an artifact: two equal ones are merged into the next level.
inline bool isArtifact(i64 item_type) { return checkTheEquipIsFitByType(item_type, ITEM_SORT_ZZZB); }
/// Whether the server also raises such a piece while it lies in the bag. All others must be worn.
inline bool risesInBag(i64 item_type) {
  return checkTheEquipIsFitByType(item_type, ITEM_SORT_ZZZB, ITEM_SORT_LWZB, ITEM_SORT_DRAGON_SLAYER);
}
/// The step that raises a piece from the bag. Its place is the one where the piece would be worn.
PieceStep stepInBag(const Grower& who, const Item& piece);
/// The step that brings this piece: by its own recipe, or else by raising the piece one level below. That piece must be worn in this place,
/// or lie in the bag if risesInBag().
PieceStep stepOfTarget(const Grower& who, PackageType package, i64 place, i64 item_type);
/// The steps of all places from 1 to `places`.
std::vector<PieceStep> stepsOfPlaces(const Grower& who, ItemSort sort, PackageType package, i64 places);

/// Asks the server to take the step, and names the materials for it.
void sendPieceStep(const PieceStep& step, bool hero);
List materialsOf(const Step& step);  // item_ids of the stacks in the bag that the step uses up

/// The base of records that have several steps for each place. These steps are a chain, which has the number of the place where the pieces
/// are worn. `place` of such a step is its entry: the chain, and the number of the step within it, from 1 on.
struct Chained {
  static constexpr i64 entryOf(i64 chain, i64 number) { return chain * 100 + number; }
  static constexpr i64 chainOf(i64 entry) { return entry / 100; }
  static constexpr i64 numberOf(i64 entry) { return entry % 100; }
  bool operator==(const Chained&) const = default;
};

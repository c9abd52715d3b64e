#pragma once
#include "qngame/shared/common/Item.h"

/// The suit of an item, as its tip describes it: a line for each piece, green if a worn one counts, and what the suit gives. The text is
/// empty if the item has no such suit. packageData: what somebody wears; null: what the player wears.
struct SuitText {
  std::string text{};
  bool isComplete = false;
};
SuitText getTJSuit(i64 item_type, const Package* packageData = nullptr, i64 job = 0);    // special rings
SuitText getRXSuit(i64 item_type, const Package* packageData = nullptr, i64 job = 0);    // god weapon and god armour
SuitText getBaseSuit(i64 item_type, const Package* packageData = nullptr, i64 job = 0);  // ordinary equipment: how many pieces are worn
/// Artifacts, whose names stand side by side below a large title.
SuitText getZhuanZhiEquipSuitStr(i64 item_type, const Package* packageData = nullptr, i64 job = 0);
SuitText suitTextOf(i64 item_type, const Package* packageData = nullptr, i64 job = 0);  // the one of these that the item has

/// The names of pieces at some positions. A worn piece of at least the level `suitLv` counts and is green. In place of any other, the one
/// that the position needs is named.
struct PartNames {
  std::string lines{};
  i64 count = 0;
};
PartNames getPartNamesDefault(std::span<const i64> positions, const Package& worn, i64 suitLv, ItemSort sort, Wearer wearer = mainPlayer());

#pragma once
#include "qngame/shared/common/Item.h"

/// Keys of MODULE_TYPE_LEGEND_ITEM.
enum LegendItem : int { LEGEND_ITEM_COMBO = 2 };
enum ComboState : int { COMBO_OBTAINED = 1, COMBO_ACTIVATED };

namespace Open {
struct CombineSuitView {
  std::optional<Package> equipData{};  // another player's pieces; if absent, the player's own
  i64 playerJob = 0, heroJob = 0;      // 0: the job of this player, or of this player's hero
};
struct CombineTipView {
  i64 suit_type = 26, suit_lv = 1;
};
}  // namespace Open

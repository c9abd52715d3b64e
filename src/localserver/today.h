#pragma once
#include "base/base.h"

/// The last day that the player has begun: its date, and the openDay, mergeCount and mergeDay that the server had.
struct Today {
  std::array<i64, 4> day{};
};
/// When the player was last in the game.
struct LastSeen {
  double time = 0;
};

#pragma once
#include "base/base.h"

/// Which day a player has begun last: its date, and the server's openDay, mergeCount and mergeDay then.
struct Today {
  std::array<i64, 4> day{};
};
/// When the player was there last.
struct LastSeen {
  double time = 0;
};

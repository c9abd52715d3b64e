#pragma once
#include "base/base.h"

/// A level as windows show it: ten stars are a tier.
struct TierStar {
  i64 tier = 0, star = 0;
  bool operator==(const TierStar&) const = default;
};
constexpr TierStar getLvstr(i64 level) { return level <= 0 ? TierStar() : TierStar{(level + 9) / 10, (level - 1) % 10 + 1}; }

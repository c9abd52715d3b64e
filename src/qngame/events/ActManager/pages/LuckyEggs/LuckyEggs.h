#pragma once
#include "qngame/events/ActManager/Act.h"

/// Ten eggs that payments let one smash. Each hides a prize; when all are broken there are ten new ones.
struct LuckyEggs {
  enum Places { Types, Nums, Paid, Smashed };  // of Types and Nums, the number before the first egg's
  static constexpr i64 size = 10;
  std::vector<Goods> eggs;  // what came out; a whole one holds nothing
  i64 smashes;              // left

  explicit LuckyEggs(const Act& act)
      : smashes(std::max<i64>(0, act.number(act.keys[Paid]) / act["diamond_per_times"].number() - act.number(act.keys[Smashed]))) {
    for (i64 egg = 1; egg <= size; ++egg) eggs.push_back({act.number(act.keys[Types] + egg), act.number(act.keys[Nums] + egg)});
  }
  static bool isBroken(const Goods& egg) { return egg.itemtype != 0; }
  i64 broken() const { return std::ranges::count_if(eggs, isBroken); }
  bool isRed(const Act& act) const { return smashes > 0 || !act.seen; }
  bool operator==(const LuckyEggs&) const = default;
};

#pragma once
#include "qngame/events/ActManager/Act.h"

constexpr RequestNumber newEggs{"reset_module_id", 7};

/// Ten eggs with a prize in each. Payments let the player smash them. Once all ten are broken, the player can get new ones.
struct LuckyEggs {
  enum Places { Types, Nums, Paid, Smashed };  // egg n has the numbers at keys[Types] + n and keys[Nums] + n
  static constexpr i64 size = 10;
  std::vector<Goods> eggs;  // the prize from each egg; item type 0: the egg is whole
  i64 smashes;              // how many eggs the player can still smash

  explicit LuckyEggs(const Act& act)
      : smashes(
            std::max<i64>(0, timesPaid(act.number(act.keys[Paid]), act["diamond_per_times"].number()) - act.number(act.keys[Smashed]))) {
    for (i64 egg = 1; egg <= size; ++egg) eggs.push_back({act.number(act.keys[Types] + egg), act.number(act.keys[Nums] + egg)});
  }
  static bool isBroken(const Goods& egg) { return egg.itemtype != 0; }
  i64 broken() const { return std::ranges::count_if(eggs, isBroken); }
  bool isRed(const Act& act) const { return smashes > 0 || !act.seen; }
  bool operator==(const LuckyEggs&) const = default;
};

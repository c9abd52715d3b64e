#pragma once
#include "qngame/ActManager/Act.h"

/// Ten prizes of which each turn brings one that hasn't come yet. The chances are there to read.
struct StarCompass {
  struct Conf {
    i64 weight;
    std::vector<Goods> goods;
  };
  struct Star {
    const Conf* conf;
    bool taken;
    bool operator==(const Star&) const = default;
  };
  enum Keys { Taken, Last };
  static constexpr size_t size = 10;
  static constexpr i64 glowItem = 60470001;
  std::vector<Star> stars;
  i64 last, turns = 0, price = 0, owned;  // last: the star that came last, from 1

  explicit StarCompass(const Act& act);
  i64 weight() const;  // of those that are left
  bool isRed(const Act&) const { return price && owned >= price; }
  bool operator==(const StarCompass&) const = default;
};

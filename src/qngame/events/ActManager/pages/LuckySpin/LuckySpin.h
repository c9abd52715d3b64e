#pragma once
#include "qngame/events/ActManager/Act.h"

/// A wheel with eight prizes, each of which can be won once. Spins are earned by hunting for treasure.
struct LuckySpin {
  struct Conf {
    std::vector<Goods> pool;
    List req_times;  // hunts for the first spin, the second, ...
  };
  enum Keys { Hunts = 1, Taken, Spins, LastCell };
  const Conf* conf;
  std::vector<bool> taken;
  i64 spins, missing = 0, last;  // spins that are left; hunts until the next one; the cell where the wheel last stopped

  explicit LuckySpin(const Act& act) : conf(&literal<Conf>(act.staged("x_cfg"))), spins(-act.number(Spins)), last(act.number(LastCell)) {
    const i64 hunts = act.number(Hunts);
    for (i64 needs : conf->req_times) {
      if (hunts >= needs)
        ++spins;
      else if (!missing)
        missing = needs - hunts;
    }
    for (i64 cell = 1; cell <= std::ssize(conf->pool); ++cell) taken.push_back(act.player->numbers(act.module).claimed(Taken, cell));
  }
  bool isRed(const Act&) const { return spins > 0; }
  bool operator==(const LuckySpin&) const = default;
};

#pragma once
#include "qngame/events/ActManager/Act.h"

/// A wheel with eight prizes, each of which can be won once. Players earn spins by hunting treasure.
struct LuckySpin {
  struct Conf {
    std::vector<Goods> pool;
    List req_times;  // how many hunts the first spin needs, the second, and so on
  };
  enum Keys { Hunts = 1, Taken, Spins, LastCell };
  const Conf* conf;
  std::vector<bool> taken;
  i64 spins, missing = 0, last;  // spins: how many are left; missing: hunts until the next one; last: the cell where the wheel stopped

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

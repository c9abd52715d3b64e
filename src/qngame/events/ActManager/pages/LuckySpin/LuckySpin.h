#pragma once
#include "qngame/events/ActManager/Act.h"

/// A wheel with eight prizes, each of which can be won once. Players earn spins by hunting treasure.
struct LuckySpin {
  struct Conf {
    std::vector<Goods> pool;
    std::optional<List> req_times;  // how many hunts the first spin needs, the second, and so on
    static constexpr i64 usualTimes[] = {5, 15, 30, 50, 80, 120, 170, 230};
    std::span<const i64> times() const { return req_times ? std::span<const i64>(*req_times) : usualTimes; }
  };
  enum Keys { Hunts = 1, Taken, SpinsUsed, LastCell };
  const Conf* conf;
  std::vector<bool> taken;
  i64 spins = 0;    // how many are left
  i64 missing = 0;  // hunts until the next spin
  i64 last;         // the cell where the wheel has stopped; 0 before the first spin

  explicit LuckySpin(const Act& act) : conf(&literal<Conf>(act.staged("x_cfg"))), last(act.number(LastCell)) {
    const i64 hunts = act.number(Hunts);
    i64 earned = 0;
    for (i64 needs : conf->times()) {
      if (hunts >= needs)
        ++earned;
      else if (!missing)
        missing = needs - hunts;
    }
    spins = earned - act.number(SpinsUsed);
    for (i64 cell = 1; cell <= std::ssize(conf->pool); ++cell) taken.push_back(act.player->numbers(act.module).claimed(Taken, cell));
  }
  Can canSpin() const { return spins > 0 && std::ranges::count(taken, false) ? Can() : "可抽奖次数不足"; }
  bool isRed(const Act&) const { return bool(canSpin()); }
  bool operator==(const LuckySpin&) const = default;
};

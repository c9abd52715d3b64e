#pragma once
#include "qngame/events/ActManager/Act.h"

/// Prizes for so many hunts for treasure.
struct HuntTiers {
  struct Conf {
    i64 id, req_times;
    std::vector<Goods> award;
  };
  struct Tier : Deal {
    const Conf* conf = nullptr;
    bool operator==(const Tier&) const = default;
  };
  enum Keys { Hunts, Taken, MoreHunts };  // Taken: the first word of 30 flags
  i64 hunts;
  std::vector<Tier> tiers;

  explicit HuntTiers(const Act& act)
      : hunts(act.number(act.keys[Hunts]) + (act.keys.size() > MoreHunts ? act.number(act.keys[MoreHunts]) : 0)) {
    constexpr i64 flags = 30;
    const Value& stages = act["prizes"];
    for (auto& conf : literal<std::vector<Conf>>(act.stage ? stages[act.stage] : stages))
      tiers.push_back(
          {act.prize(conf.id, hunts >= conf.req_times, conf.award, act.keys[Taken] + (conf.id - 1) / flags, (conf.id - 1) % flags + 1),
           &conf});
  }
  const auto& deals() const { return tiers; }
  bool operator==(const HuntTiers&) const = default;
};

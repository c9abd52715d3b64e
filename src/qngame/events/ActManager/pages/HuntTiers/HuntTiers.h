#pragma once
#include "qngame/events/ActManager/Act.h"

/// Prizes for certain numbers of hunts for treasure. Some pages show them in groups, and the next group when all of one have been taken.
struct HuntTiers {
  struct Conf {
    i64 id, req_times;
    std::vector<Goods> award;
  };
  struct Tier : Deal {
    const Conf* conf = nullptr;
    bool operator==(const Tier&) const = default;
  };
  enum Places { Hunts, Taken, MoreHunts };  // from keys[Taken] on, each number has flags for 30 prizes; some pages have no MoreHunts
  i64 hunts;
  std::vector<Tier> tiers;

  explicit HuntTiers(const Act& act)
      : hunts(act.number(act.keys[Hunts]) + (act.keys.size() > MoreHunts ? act.number(act.keys[MoreHunts]) : 0)) {
    constexpr i64 flags = 30;
    for (auto& conf : act.table<Conf>("prizes"))
      tiers.push_back(
          {act.prize(conf.id, hunts >= conf.req_times, conf.award, act.keys[Taken] + (conf.id - 1) / flags, (conf.id - 1) % flags + 1),
           &conf});
    if (const Value& groups = act.staged("show_num_cfg")) keepGroup(literal<List>(groups));
  }
  const auto& deals() const { return tiers; }
  bool operator==(const HuntTiers&) const = default;

 private:
  void keepGroup(const List& lastPlaces) {
    const auto open = std::ranges::find_if(tiers, [](auto& tier) { return tier.claim != Claim::Taken; });
    i64 first = 0, last = std::ssize(tiers);
    for (i64 end : lastPlaces) {
      last = std::min<i64>(end, std::ssize(tiers));
      if (open < tiers.begin() + last || end == lastPlaces.back()) break;
      first = last;
    }
    tiers = {tiers.begin() + first, tiers.begin() + last};
  }
};

#pragma once
#include "qngame/events/ActManager/Act.h"

/// Prizes for hunting treasure often enough. Some pages show them in groups: the next group appears once all prizes of the current one are
/// taken.
struct HuntTiers {
  struct Conf {
    i64 id, req_times;
    std::vector<Goods> award;
  };
  struct Tier : Deal {
    const Conf* conf = nullptr;
    bool operator==(const Tier&) const = default;
  };
  enum Places { Hunts, Taken, MoreHunts };  // Taken: each number holds flags for 30 prizes; MoreHunts: only on some pages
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

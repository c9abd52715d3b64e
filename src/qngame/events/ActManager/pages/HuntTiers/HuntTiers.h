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
  enum Places { Hunts, Taken, MoreHunts };  // Taken: each number holds flags for 30 prizes; MoreHunts: only for the treasure draw
  i64 hunts;
  std::vector<Tier> tiers;

  /// The treasure draw counts its draws for diamonds and those for yuanbao separately.
  static i64 huntsOf(const Act& act) {
    const i64 more = act.keys.size() > MoreHunts ? act.number(act.keys[MoreHunts]) : 0;
    return act.number(act.keys[Hunts]) + more;
  }
  explicit HuntTiers(const Act& act) : hunts(huntsOf(act)) {
    constexpr i64 flags = 30;  // in each number
    for (auto& conf : act.table<Conf>("prizes")) {
      const i64 word = act.keys[Taken] + (conf.id - 1) / flags, flag = (conf.id - 1) % flags + 1;
      tiers.push_back({act.prize(conf.id, hunts >= conf.req_times, conf.award, word, flag), &conf});
    }
    if (const Value& groups = act.staged("show_num_cfg")) keepGroup(literal<List>(groups));
  }
  const auto& deals() const { return tiers; }
  bool operator==(const HuntTiers&) const = default;

 private:
  /// Keeps only the first group with a prize that wasn't taken yet, or else the last group. Each group ends with one of these places.
  void keepGroup(const List& lastPlaces) {
    const i64 taken = std::ranges::find_if(tiers, [](auto& tier) { return tier.claim != Claim::Taken; }) - tiers.begin();
    i64 begin = 0, end = std::ssize(tiers);
    for (i64 last : lastPlaces) {
      end = std::min<i64>(last, std::ssize(tiers));
      if (taken < end || last == lastPlaces.back()) break;
      begin = end;
    }
    tiers = {tiers.begin() + begin, tiers.begin() + end};
  }
};

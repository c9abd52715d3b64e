#pragma once
#include "qngame/events/ActManager/Act.h"

/// Prizes for hunting treasure often enough. Some pages show them in groups: the next group appears once all prizes of the current one are
/// taken.
struct HuntTiers {
  struct Conf {
    static constexpr Also also[] = {{"id", "getIndex"}, {"req_times", "req_count"}, {"req_times", "req_xb_times"}};
    i64 id, req_times;
    std::vector<Goods> award;
    std::optional<i64> startDay;
  };
  struct Tier : Deal {
    const Conf* conf = nullptr;
    bool operator==(const Tier&) const = default;
  };
  enum Places { Hunts, Taken, MoreHunts };  // Taken: each number holds flags for 30 prizes; MoreHunts: only for the treasure draw
  i64 hunts;
  i64 group = 0;  // the number of the group that is shown; 0: the page has no groups
  std::vector<Tier> tiers;

  /// The treasure draw counts its draws for diamonds and those for yuanbao separately.
  static i64 huntsOf(const Act& act) {
    const i64 more = act.keys.size() > MoreHunts ? act.number(act.keys[MoreHunts]) : 0;
    return act.number(act.keys[Hunts]) + more;
  }
  explicit HuntTiers(const Act& act) : hunts(huntsOf(act)) {
    for (auto& conf : act.table<Conf>("award_cfg", "x_xun_bao_prize_cfg")) {
      constexpr i64 flagsPerNumber = 30;
      const i64 place = conf.id - 1;  // from 0
      const i64 number = act.keys[Taken] + place / flagsPerNumber;
      const i64 flag = 1 + place % flagsPerNumber;
      tiers.push_back({act.prize(conf.id, hunts >= conf.req_times, conf.award, number, flag), &conf});
    }
    if (const Value& lastPlaces = act.staged("show_num_cfg")) keepCurrentGroup(literal<List>(lastPlaces));
  }
  const auto& deals() const { return tiers; }
  bool isOpen(const Act&) const { return !tiers.empty(); }  // some stages have no prizes
  bool operator==(const HuntTiers&) const = default;

 private:
  /// Keeps only the first group with a prize that wasn't taken yet, or else the last group. Each group ends with one of these places.
  void keepCurrentGroup(const List& lastPlaces) {
    const auto isLeft = [](const Tier& tier) { return tier.claim != Claim::Taken; };
    i64 begin = 0;
    for (const i64 last : lastPlaces) {
      ++group;
      const i64 end = std::min<i64>(last, std::ssize(tiers));
      std::vector<Tier> ofGroup(tiers.begin() + begin, tiers.begin() + end);
      std::erase_if(ofGroup,
                    [first = ofGroup.empty() ? nullptr : ofGroup[0].conf](auto& tier) { return tier.conf->startDay != first->startDay; });
      const bool isLastGroup = last == lastPlaces.back();
      if (isLastGroup || std::ranges::any_of(ofGroup, isLeft)) {
        tiers = std::move(ofGroup);
        return;
      }
      begin = end;
    }
  }
};

#pragma once
#include "qngame/events/ActManager/LimitedPrize.h"

/// A race towards a goal, such as a level. Each step has a limited number of prizes, and the leader at the end gets the best one.
struct LevelRace {
  struct Tier {
    i64 index, req_value, limitNum;
    std::optional<i64> req_condition_type;
    std::vector<Goods> award;
  };
  struct Row : LimitedPrize {
    const Tier* conf = nullptr;
    bool operator==(const Row&) const = default;
  };
  enum Places { Claims };
  i64 day;
  std::vector<Row> rows;

  explicit LevelRace(const Act& act);
  /// What a step of the race asks for: its own goal, or else that of the page.
  static i64 goalOf(const Act& act, const Tier& tier) {
    return tier.req_condition_type ? *tier.req_condition_type : act["req_condition_type"].number();
  }
  const auto& deals() const { return rows; }
  bool operator==(const LevelRace&) const = default;
};

#pragma once
#include "qngame/events/ActManager/LimitedPrize.h"

/// Prizes for reaching goals, in groups that open day by day. Most of them are limited in number for the whole server.
struct TargetPrizes {
  struct Target {
    i64 index, req_type, req_value;
    std::optional<i64> req_value1;
    std::string req_des;
    List prize_types, prize_nums;
    i64 limitNum;
  };
  struct Group {
    i64 index, open_day, jump_id;
    std::string btnName;
    std::vector<Target> target;
  };
  struct Row : LimitedPrize {
    const Target* conf = nullptr;
    i64 group = 0, counted = 0;  // counted: the key under which the server counts how many were taken
    bool operator==(const Row&) const = default;
  };
  /// keys[Claims]: the number with the flags of all groups; if it is 0, group n has number n for itself. keys[Counts]: the SystemType in
  /// which the server counts the prizes that were taken.
  enum Places { Claims, Counts };
  static constexpr i64 perGroup = 100;
  i64 day;
  std::vector<const Group*> groups;
  std::vector<Row> rows;

  explicit TargetPrizes(const Act& act);
  const auto& deals() const { return rows; }
  bool hasReady(i64 group) const {
    return std::ranges::any_of(rows, [group](auto& row) { return row.group == group && isReady(row); });
  }
  bool operator==(const TargetPrizes&) const = default;
};

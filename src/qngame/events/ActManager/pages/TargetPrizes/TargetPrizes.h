#pragma once
#include "qngame/events/ActManager/LimitedPrize.h"

/// Prizes for what a player reaches, in groups that open day by day. Of most there are only so many on the whole server.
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
    i64 group = 0, counted = 0;  // counted: the server's number for it
    bool operator==(const Row&) const = default;
  };
  enum Places { Claims, Counts };  // one word for all groups, or 0: each has the one of its number; which counts of the server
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

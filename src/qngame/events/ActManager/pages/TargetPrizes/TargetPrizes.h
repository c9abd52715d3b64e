#pragma once
#include "qngame/events/ActManager/LimitedPrize.h"

/// Prizes for reaching goals. A new group of goals opens each day. The whole server has only a limited number of most prizes.
struct TargetPrizes {
  struct Target {
    i64 index, req_type, req_value;
    std::optional<i64> req_value1;
    std::string req_des;
    List prize_types, prize_nums;
    i64 limitNum;
  };
  struct Group {
    std::optional<i64> index;  // groupsOf() fills it in on 助力目标, where a group's number is its place in the table
    i64 open_day, jump_id;     // open_day: a day of the server or, with hfCnt, a day since its last merge
    std::optional<i64> hfCnt;
    std::string btnName;
    std::vector<Target> target;
  };
  struct Row : LimitedPrize {
    const Target* conf = nullptr;
    i64 group = 0, counted = 0;  // counted: the key of the server's count of taken prizes
    i64 day = 0;                 // today, as the goal's group counts its days
    bool operator==(const Row&) const = default;
  };
  enum Places {
    Claims,  // the key of the number whose bits say which prizes were taken; 0: each group has a number of its own, whose key is its index
    Counts   // the SystemType in which the server counts the taken prizes
  };
  static constexpr i64 perGroup = 100;  // on 全民挑战, operation n * perGroup + m takes the prize for goal m of group n
  std::vector<const Group*> groups;     // those that have begun; before that, the first one
  std::vector<Row> rows;

  explicit TargetPrizes(const Act& act);
  static const std::vector<Group>& groupsOf(const Act& act);
  static bool isChallenge(const Act& act) { return act.view == "ActTypeQMTZ"; }  // 全民挑战, not 助力目标
  const auto& deals() const { return rows; }
  bool hasReady(i64 group) const {
    return std::ranges::any_of(rows, [group](auto& row) { return row.group == group && isReady(row); });
  }
  bool operator==(const TargetPrizes&) const = default;

 private:
  void add(const Act& act, const Group& group);
  static Row rowOf(const Act& act, const Group& group, i64 place);
};

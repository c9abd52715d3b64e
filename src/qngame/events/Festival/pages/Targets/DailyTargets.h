#pragma once
#include "qngame/events/ActManager/Act.h"

/// Each day has goals with prizes. A player who takes all prizes of a day gets dayGift, and after enough such days extraGift.
struct DailyTargets {
  struct Conf {
    i64 id, req_type, req_value, jump_id;
    std::string des;
  };
  struct Extra {
    i64 req_day;
    std::vector<Goods> award;
  };
  struct Row : Deal {
    const Conf* conf = nullptr;
    i64 have = 0;
    bool operator==(const Row&) const = default;
  };
  enum Keys { Date = 1, Taken, DayTaken, Days, ExtraTaken };
  static constexpr i64 takeDayGift = 0, takeExtraGift = 100;  // operations
  std::vector<Row> rows;
  Deal dayGift, extraGift;
  i64 days;    // on how many days the player has taken all prizes
  i64 needed;  // how many such days extraGift needs

  explicit DailyTargets(const Act& act);
  std::vector<Deal> deals() const;
  bool isDone() const {
    return std::ranges::all_of(rows, [](auto& row) { return row.claim == Claim::Taken; });
  }
  bool isRed(const Act& act) const { return !act.seen || std::ranges::any_of(deals(), isReady); }
  bool operator==(const DailyTargets&) const = default;
};

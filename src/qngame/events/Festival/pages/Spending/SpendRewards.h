#pragma once
#include "qngame/events/ActManager/Act.h"

/// Prizes for spending diamonds, today and during the whole festival.
struct SpendRewards {
  struct Conf {
    i64 id, req_diamond;
    List award_types, award_nums;
  };
  struct Amounts {
    std::vector<Conf> list;
    i64 max_diamond_value;  // the amount that fills the last row's bar
  };
  struct Best {
    List award_types, award_nums;
  };
  struct Row : Deal {
    i64 diamonds = 0;
    double bar = 0;  // from 0 to 100
    bool operator==(const Row&) const = default;
  };
  enum Keys { Date = 1, Today, Total, TodayTaken, TotalTaken };
  static constexpr i64 totalsFrom = 100;  // operation totalsFrom + n takes the n-th prize of `total`
  i64 spent;
  std::vector<Row> today, total;

  explicit SpendRewards(const Act& act);
  std::vector<Deal> deals() const;
  bool operator==(const SpendRewards&) const = default;
};
double barOf(const SpendRewards::Amounts& amounts, size_t row, i64 spent);

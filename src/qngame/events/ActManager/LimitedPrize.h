#pragma once
#include "core/ui/format.h"
#include "qngame/events/ActManager/Act.h"

/// A prize for reaching a goal. The whole server has only a limited number of them.
struct LimitedPrize : Deal {
  i64 have = 0, left = 0;  // have: the player's progress; left: how many prizes are left
  bool isSoldOut() const { return claim != Claim::Taken && left <= 0; }
  bool operator==(const LimitedPrize&) const = default;
};
/// Sorts prizes: first those that can be taken now, then those still to be reached, those that are sold out, and those that were taken.
/// Rows in the same state stand in the order of `number`.
template <class Rows, class NumberOfRow> void sortBySupply(Rows& rows, NumberOfRow number) {
  const auto place = [](auto& row) {
    if (isReady(row)) return 0;
    if (row.claim == Claim::Taken) return 3;
    return row.isSoldOut() ? 2 : 1;
  };
  std::ranges::stable_sort(rows, {}, [&](auto& row) { return std::pair(place(row), i64(std::invoke(number, row))); });
}
/// Says how many prizes are left. If there are many, it only says "fewer than" a number, which falls from day to day.
inline std::string getSupplyText(const LimitedPrize& prize, i64 limit, i64 day) {
  constexpr i64 plenty = 10000;
  return text("<font align=center>剩余数量：%s</font>", limit > plenty ? text("少于%s", std::max<i64>(100, 1000 - day * 100))
                                                                       : setTextColorExp(text("%s", prize.left), prize.left > 0));
}

#pragma once
#include "core/ui/format.h"
#include "qngame/events/ActManager/Act.h"

/// A prize for what a player reaches, of which the whole server has only so many.
struct LimitedPrize : Deal {
  i64 have = 0, left = 0;  // of what it asks for; of the prizes
  bool isSoldOut() const { return claim != Claim::Taken && left <= 0; }
  bool operator==(const LimitedPrize&) const = default;
};
template <class Rows> void sortBySupply(Rows& rows) {
  std::ranges::stable_sort(rows, {}, [](auto& row) { return isReady(row) ? 0 : row.claim == Claim::Taken ? 3 : row.isSoldOut() ? 2 : 1; });
}
/// Of prizes that are many it only says that they grow fewer.
inline std::string getSupplyText(const LimitedPrize& prize, i64 limit, i64 day) {
  constexpr i64 plenty = 10000;
  return text("<font align=center>剩余数量：%s</font>", limit > plenty ? text("少于%s", std::max<i64>(100, 1000 - day * 100))
                                                                       : setTextColorExp(text("%s", prize.left), prize.left > 0));
}

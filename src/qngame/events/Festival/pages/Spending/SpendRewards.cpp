#include "qngame/events/Festival/pages/Spending/SpendRewards.h"

/// How many percent of a row's bar are filled. The bars of all rows form one long bar: each begins and ends halfway to the next row's
/// amount.
double barOf(const SpendRewards::Amounts& amounts, size_t row, i64 spent) {
  const auto amountOf = [&](size_t n) { return double(amounts.list[n].req_diamond); };
  const bool isFirst = row == 0;
  const bool isLast = row + 1 == amounts.list.size();
  const double own = amountOf(row);
  const double now = double(spent);
  const double begin = isFirst ? 0 : (amountOf(row - 1) + own) / 2;
  const double end = isLast ? double(amounts.max_diamond_value) : (own + amountOf(row + 1)) / 2;
  if (now >= end) return 100;
  if (now <= begin) return 0;

  double mark = 50;  // the percent of the bar at which the row's own amount stands: its middle, except in the first and last row
  if (isFirst)
    mark = 63;
  else if (isLast)
    mark = 38;
  if (now < own) return (now - begin) / (own - begin) * mark;
  return mark + (now - own) / (end - own) * (100 - mark);
}

/// The rows of one list. `taken` is the key of the flags for prizes that were taken. Operation `operations` + n takes prize n.
static std::vector<SpendRewards::Row> rowsOf(const Act& act, const Value& conf, i64 spent, i64 taken, i64 operations) {
  const auto& amounts = literal<SpendRewards::Amounts>(conf);
  std::vector<SpendRewards::Row> rows;
  for (auto& row : amounts.list)
    rows.push_back({act.prize(operations + row.id, spent >= row.req_diamond, goodsIn(row.award_types, row.award_nums), taken, row.id),
                    row.req_diamond, barOf(amounts, rows.size(), spent)});
  return rows;
}
static constexpr i64 todaysFrom = 0;  // operation todaysFrom + n takes the n-th prize of `today`
SpendRewards::SpendRewards(const Act& act)
    : spent(act.number(Total)),
      today(rowsOf(act, (*act.conf)[act.stage]["day_conf"], act.number(Today), TodayTaken, todaysFrom)),
      total(rowsOf(act, (*act.conf)[act.stage]["all_conf"], spent, TotalTaken, totalsFrom)) {}
std::vector<Deal> SpendRewards::deals() const {
  std::vector<Deal> all(today.begin(), today.end());
  all.insert(all.end(), total.begin(), total.end());
  return all;
}

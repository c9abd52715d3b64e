#include "qngame/events/Festival/pages/Spending/SpendRewards.h"

double barOf(const SpendRewards::Amounts& amounts, size_t row, i64 spent) {
  const auto amountOf = [&](size_t n) { return double(amounts.list[n].req_diamond); };
  const bool isFirst = row == 0, isLast = row + 1 == amounts.list.size();
  const double own = amountOf(row), now = double(spent);
  const double from = isFirst ? 0 : (amountOf(row - 1) + own) / 2,
               to = isLast ? double(amounts.max_diamond_value) : (own + amountOf(row + 1)) / 2;
  const double below = isFirst ? 63 : isLast ? 38 : 50;
  if (now >= to) return 100;
  if (now <= from) return 0;
  return now >= own ? below + (now - own) / (to - own) * (100 - below) : (now - from) / (own - from) * below;
}

static std::vector<SpendRewards::Row> rowsOf(const Act& act, const Value& conf, i64 spent, i64 word, i64 operations) {
  const auto& amounts = literal<SpendRewards::Amounts>(conf);
  std::vector<SpendRewards::Row> rows;
  for (auto& row : amounts.list)
    rows.push_back({act.prize(operations + row.id, spent >= row.req_diamond, goodsIn(row.award_types, row.award_nums), word, row.id),
                    row.req_diamond, barOf(amounts, rows.size(), spent)});
  return rows;
}
SpendRewards::SpendRewards(const Act& act)
    : spent(act.number(Total)),
      today(rowsOf(act, (*act.conf)[act.stage]["day_conf"], act.number(Today), TodayTaken, 0)),
      total(rowsOf(act, (*act.conf)[act.stage]["all_conf"], spent, TotalTaken, totals)) {}
std::vector<Deal> SpendRewards::deals() const {
  std::vector<Deal> all(today.begin(), today.end());
  all.insert(all.end(), total.begin(), total.end());
  return all;
}

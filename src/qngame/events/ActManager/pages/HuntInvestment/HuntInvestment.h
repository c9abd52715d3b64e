#pragma once
#include "core/data/time.h"
#include "qngame/events/ActManager/Act.h"

/// The player pays once, and gets a rebate each day after that. It is sold for some days, but the page stays open until all rebates are
/// taken.
struct HuntInvestment {
  struct Conf {
    std::vector<Goods> award;
  };
  struct Day : Deal {
    i64 number = 0;
    bool operator==(const Day&) const = default;
  };
  enum Places { Bought, Taken };  // the number at keys[Bought] is the date of the payment, yyyymmdd
  i64 bought, passed = 0;
  std::vector<Day> days;

  explicit HuntInvestment(const Act& act) : bought(act.number(act.keys[Bought])) {
    const auto& conf = act.table<Conf>("days");
    if (bought) passed = i64((Time::getZoreTime(act.player->now()) - Time::getTimeByString(bought * 1000000)) / Time::day) + 1;
    for (i64 n = 1; n <= std::ssize(conf); ++n)
      days.push_back({act.prize(n, bought && n <= passed, nth(conf, n).award, act.keys[Taken], n), n});
  }
  const auto& deals() const { return days; }
  static double saleEnds(const Act& act) { return act.begin + double(act["sold_days"].number()) * Time::day; }
  bool isOpen(const Act& act) const {
    const bool sells = !act.player->calendar().mergeCount && act.player->now() < saleEnds(act);
    return bought ? std::ranges::any_of(days, [](auto& d) { return d.claim != Claim::Taken; }) : sells;
  }
  bool operator==(const HuntInvestment&) const = default;
};

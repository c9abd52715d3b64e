#pragma once
#include "core/data/time.h"
#include "qngame/events/ActManager/Act.h"

/// The player pays once, and gets a rebate on that day and each day after it. The page is open during the sale and, for players who have
/// paid, until they have taken all rebates.
struct HuntInvestment {
  struct Conf {
    std::vector<Goods> award;
  };
  struct Day : Deal {
    i64 number = 0;
    bool operator==(const Day&) const = default;
  };
  enum Places { Bought, Taken };  // the number at keys[Bought] is the date of the payment, yyyymmdd
  i64 boughtOn;                   // the date of the payment; 0: the player hasn't paid yet
  i64 passed = 0;                 // days since then, of which the day of the payment is the first
  std::vector<Day> days;

  explicit HuntInvestment(const Act& act) : boughtOn(act.number(act.keys[Bought])) {
    const auto& conf = act.table<Conf>("days");
    constexpr i64 atMidnight = 1000000;  // turns yyyymmdd into yyyymmddhhmmss
    if (boughtOn) passed = i64((Time::getZoreTime(act.player->now()) - Time::getTimeByString(boughtOn * atMidnight)) / Time::day) + 1;
    for (i64 n = 1; n <= std::ssize(conf); ++n)
      days.push_back({act.prize(n, boughtOn && n <= passed, nth(conf, n).award, act.keys[Taken], n), n});
  }
  const auto& deals() const { return days; }
  static double saleEnds(const Act& act) { return act.begin + double(act["sold_days"].number()) * Time::day; }
  bool isOpen(const Act& act) const {
    const bool isOnSale = !act.player->calendar().mergeCount && act.player->now() < saleEnds(act);
    if (!boughtOn) return isOnSale;
    return std::ranges::any_of(days, [](auto& day) { return day.claim != Claim::Taken; });
  }
  bool operator==(const HuntInvestment&) const = default;
};

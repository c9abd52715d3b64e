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
  i64 today = 0;                  // the number of today, counted from the day of the payment, which is day 1; 0: not paid yet
  std::vector<Day> days;

  explicit HuntInvestment(const Act& act) : boughtOn(act.number(act.keys[Bought])) {
    const auto& conf = act.table<Conf>("list");
    constexpr i64 atMidnight = 1000000;  // turns yyyymmdd into yyyymmddhhmmss
    if (boughtOn) today = i64((Time::getZoreTime(act.player->now()) - Time::getTimeByString(boughtOn * atMidnight)) / Time::day) + 1;
    for (i64 day = 1; day <= std::ssize(conf); ++day) {
      const i64 operation = day;  // which rebate the client asks for
      const i64 flag = day;       // the bit of Taken for this rebate
      const bool isDue = boughtOn && day <= today;
      days.push_back({act.prize(operation, isDue, nth(conf, day).award, act.keys[Taken], flag), day});
    }
  }
  const auto& deals() const { return days; }
  static constexpr i64 usualPayment = 1101, usualSale = 7;  // a row of RechargeConfig; days
  static double saleEnds(const Act& act) { return act.begin + double(act["sold_days"].number(usualSale)) * Time::day; }
  bool isOpen(const Act& act) const {
    const bool isNewServer = !act.player->calendar().mergeCount;  // the sale is only for servers that haven't been merged yet
    const bool isOnSale = isNewServer && act.player->now() < saleEnds(act);
    if (!boughtOn) return isOnSale;
    return std::ranges::any_of(days, [](auto& day) { return day.claim != Claim::Taken; });
  }
  bool operator==(const HuntInvestment&) const = default;
};

#pragma once
#include "qngame/events/ActManager/Act.h"

/// Four goods at prices of their own, dealt anew from time to time or for diamonds. Purchases bring luck; with enough of it they count
/// tenfold.
struct MysteryShop {
  struct Conf {
    i64 itemtype, num, price;
  };
  struct Slot : Deal {
    i64 fullPrice = 0, percent = 100, price = 0;
    bool operator==(const Slot&) const = default;
  };
  enum Places { Ids, Bought, Percents, Luck, NextDeal, DealsToday };  // of Ids and Percents, the number before the first slot's
  static constexpr i64 size = 4, enoughLuck = 100;
  std::vector<Slot> slots;  // an empty one has no goods
  i64 luck, diamonds, dealsLeft, dealPrice;
  double nextDeal;

  explicit MysteryShop(const Act& act);
  const auto& deals() const { return slots; }
  bool isRed(const Act& act) const;
  bool operator==(const MysteryShop&) const = default;
};

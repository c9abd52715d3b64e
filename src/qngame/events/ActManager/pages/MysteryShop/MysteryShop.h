#pragma once
#include "qngame/events/ActManager/Act.h"

/// Four goods at changing discounts. They are replaced from time to time, or at once for diamonds. Purchases bring luck. With enough luck,
/// the next purchase brings ten times the goods, and the luck is used up.
struct MysteryShop {
  struct Conf {
    i64 itemtype, num, price;
  };
  struct Slot : Deal {
    i64 fullPrice = 0, percent = 100, price = 0;
    bool operator==(const Slot&) const = default;
  };
  enum Places { Ids, Bought, Percents, Luck, NextDeal, DealsToday };  // slot n has the numbers at keys[Ids] + n and keys[Percents] + n
  static constexpr i64 size = 4, enoughLuck = 100;
  std::vector<Slot> slots;  // a slot without goods is empty
  i64 luck, diamonds, dealsLeft, dealPrice;
  double nextDeal;

  explicit MysteryShop(const Act& act);
  const auto& deals() const { return slots; }
  bool isRed(const Act& act) const;
  bool operator==(const MysteryShop&) const = default;
};

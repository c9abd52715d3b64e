#pragma once
#include "qngame/events/ActManager/Act.h"

/// Four goods at changing discounts. They are replaced each day, or at once for diamonds. Purchases bring luck. With enough luck,
/// the next purchase brings ten times the goods, and the luck is used up.
struct MysteryShop {
  struct Conf {
    i64 itemtype, num, price;
  };
  struct Slot : Deal {
    i64 fullPrice = 0, percent = 100, price = 0;
    bool operator==(const Slot&) const = default;
  };
  /// Slot n has the numbers at keys[Ids] + n and keys[Percents] + n.
  enum Places { Ids, Bought, Percents, Luck, NextRefresh, RefreshesToday };
  static constexpr i64 size = 4, enoughLuck = 100;
  static constexpr i64 refreshGoods = 0;  // an operation; operation n buys the goods of slot n
  std::vector<Slot> slots;                // always four; an empty slot has no goods
  i64 luck, diamonds, refreshesLeft, refreshPrice;
  double nextRefresh;  // the moment when the goods are replaced without a payment

  explicit MysteryShop(const Act& act);
  const auto& deals() const { return slots; }
  Can canRefresh() const { return !refreshesLeft ? "今日刷新次数不足" : diamonds < refreshPrice ? Diamond : Can(); }
  bool isRed(const Act& act) const;
  bool operator==(const MysteryShop&) const = default;
};

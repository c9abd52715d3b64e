#pragma once
#include "qngame/events/ActManager/Act.h"

/// Up to six goods of which the player fills a cart. The more there is in it, the cheaper it all gets.
struct CrazyShopping {
  struct Conf {
    i64 itemtype, num, req_diamond;
  };
  struct Slot {
    std::vector<Goods> goods;
    i64 price;
    bool bought, inCart;
    bool operator==(const Slot&) const = default;
  };
  enum Places { Bought, Cart, Refreshed, FirstSlot, LastSlot };
  std::vector<Slot> slots;
  i64 refreshes, diamonds;  // left; had
  i64 sum = 0, percent = 100, price = 0;

  explicit CrazyShopping(const Act& act);
  bool isRed(const Act& act) const { return !act.seen; }
  bool operator==(const CrazyShopping&) const = default;
};

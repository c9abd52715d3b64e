#pragma once
#include "qngame/events/ActManager/Act.h"

/// Up to six goods, with which the player fills a cart. The more there are in the cart, the higher the discount on all of them.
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
  i64 refreshes, diamonds;                // refreshes that are left today; diamonds that the player owns
  i64 sum = 0, percent = 100, price = 0;  // of the cart: the full price, the share to pay, and what that makes

  explicit CrazyShopping(const Act& act);
  bool isRed(const Act& act) const { return !act.seen; }
  bool operator==(const CrazyShopping&) const = default;
};

#pragma once
#include "qngame/events/ActManager/Act.h"

constexpr RequestNumber cartOfShop{"gwc_module_id", 8}, newGoodsOfShop{"flush_module_id"};  // gwc: 购物车, the cart

/// A shop with up to six goods, which the player puts into a cart. The more goods are in the cart, the higher is the discount on all of
/// them.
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
  enum Places { Bought, Cart, Refreshed, FirstSlot, LastSlot, Renewals };  // Renewals: at how many times of today new goods have come
  std::vector<Slot> slots;
  i64 refreshes, diamonds;                // refreshes: how many are left today; diamonds: how many the player has
  i64 sum = 0, percent = 100, price = 0;  // the cart; sum: its full price; percent: the share to pay; price: what is paid

  explicit CrazyShopping(const Act& act);
  /// The times of day at which new goods come, such as "100000". On the day of a merge, there are others.
  static const std::vector<Value>& renewalsOf(const Act& act) {
    return act[act.player->mergeDay() == 1 ? "flushTime2" : "flushTime"].list();
  }
  Can canBuy() const {
    const bool isCartEmpty = std::ranges::none_of(slots, &Slot::inCart);  // a price of 0 doesn't show this: goods may cost nothing
    return isCartEmpty ? "当前购物车没有商品" : diamonds < price ? Diamond : Can();
  }
  Can canRefresh() const { return refreshes ? Can() : "今日刷新次数不足"; }
  bool isRed(const Act& act) const { return !act.seen; }
  bool operator==(const CrazyShopping&) const = default;
};

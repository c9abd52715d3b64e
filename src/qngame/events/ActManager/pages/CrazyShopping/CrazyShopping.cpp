/*
 * Rebuilds the shop from the player's numbers: the goods in the slots, which of them are bought or
 * in the cart, and what the cart costs after the discount.
 */
#include "qngame/events/ActManager/pages/CrazyShopping/CrazyShopping.h"

#include <cmath>

CrazyShopping::CrazyShopping(const Act& act)
    : refreshes(std::max<i64>(0, act["max_flushCnt"].number(0) - act.number(act.keys[Refreshed]))), diamonds(act.player->owned(Diamond)) {
  const auto& numbers = act.player->numbers(act.module);
  i64 goodsInCart = 0;
  for (i64 key = act.keys[FirstSlot]; key <= act.keys[LastSlot]; ++key)
    if (const auto conf = goodsOf(act.table<std::vector<Conf>>("shop_item"), act.number(key))) {
      // Counts from 1 over the goods that were found; the flags in Cart and Bought go by the same
      // number.
      const i64 n = i64(slots.size()) + 1;
      const bool chosen = numbers.claimed(act.keys[Cart], n);
      slots.push_back({.goods = {{conf->itemtype, conf->num}},
                       .price = conf->req_diamond,
                       .bought = numbers.claimed(act.keys[Bought], n),
                       .inCart = chosen});
      if (chosen) {
        ++goodsInCart;
        sum += conf->req_diamond;
      }
    }
  const Value& shareToPay = act["zk"][goodsInCart];  // zk: 折扣, the discount for that many goods
  constexpr i64 whole = 10000;                       // the share is counted in ten-thousandths, so that 0.855 is exactly 8550
  const i64 share = shareToPay ? std::lround(shareToPay.fraction() * double(whole)) : whole;
  percent = std::lround(double(share) / 100);
  // For a sum of 99 and a share of 8550 this is (846450 + 9999) / 10000 = 85, where the exact
  // price is 84.645.
  price = (sum * share + whole - 1) / whole;  // rounded up
}

/*
 * Answers the shop's requests and puts out new goods: at the start of a day, when the player
 * refreshes, and when one of the day's times has come. putInOrTakeOut() only notes flags, and
 * buyCart() works out the price from them, so the request carries no price. Bought and Cart hold
 * one bit for each slot number and are valid only for the goods now in the slots.
 */
#include "qngame/events/ActManager/server.h"
#include <cmath>

#include "core/data/time.h"
#include "localserver/gameserver.h"
#include "localserver/serverplayer.h"
#include "qngame/events/ActManager/pages/CrazyShopping/CrazyShopping.h"

namespace {
using Shop = CrazyShopping;

/// How many of today's times for new goods have passed. Midnight isn't counted: each day begins with new goods.
i64 renewalsToday(const Act& act) {
  const double now = act.player->now();
  return std::ranges::count_if(Shop::renewalsOf(act), [now](auto& time) {
    const double at = Time::getTimeStampByStr(time.text(), now);
    return Time::getZoreTime(now) < at && at <= now;
  });
}
void putOutGoods(ActDesk desk) {
  const auto& keys = desk.act.keys;
  const size_t slots = size_t(keys[Shop::LastSlot] - keys[Shop::FirstSlot] + 1);
  i64 key = keys[Shop::FirstSlot];
  for (const i64 goods : drawGoods(desk.act.table<std::vector<Shop::Conf>>("shop_item"), slots)) {
    desk.set(key, goods);
    ++key;
  }
  // The flags go by slot number, so without this, new goods would count as bought or chosen like
  // those before them.
  desk.set(keys[Shop::Bought], 0);
  desk.set(keys[Shop::Cart], 0);
  // With the count up to date, the tick below doesn't put out goods again for the same time.
  desk.set(keys[Shop::Renewals], renewalsToday(desk.act));
}
Can refreshGoods(ActDesk desk, i64, const std::string&) {
  if (const Can can = Shop(desk.act).canRefresh(); !can) return can;
  desk.raise(desk.act.keys[Shop::Refreshed]);
  putOutGoods(desk);
  return {};
}
Can putInOrTakeOut(ActDesk desk, i64 place, const std::string& wanted) {
  const Shop shop(desk.act);
  if (!hasPlace(shop.slots, place) || nth(shop.slots, place).bought) return "商品已售出";
  const i64 key = desk.act.keys[Shop::Cart];
  const i64 cart = desk.act.number(key);
  const i64 flag = i64(1) << place;
  const bool putsIn = wanted == "1";
  // Slot 3 has the flag 8: a cart of 2 becomes 10, and taking out slot 1 then leaves 8. Repeating
  // a request changes nothing more.
  desk.set(key, putsIn ? cart | flag : cart & ~flag);
  return {};
}
Can buyCart(ActDesk desk, i64, const std::string&) {
  const Shop shop(desk.act);
  if (const Can can = shop.canBuy(); !can) return can;
  // Payment comes first: if it fails, nothing is given and the cart stays.
  if (const Can paid = desk.pay({{{Diamond, shop.price}}}); !paid) return paid;
  for (auto& slot : shop.slots)
    if (slot.inCart) desk.give(slot.goods);
  const auto& keys = desk.act.keys;
  // Must come before the cart is cleared. Bought 2 and cart 12 give 14.
  desk.set(keys[Shop::Bought], desk.act.number(keys[Shop::Bought]) | desk.act.number(keys[Shop::Cart]));
  desk.set(keys[Shop::Cart], 0);
  return {};
}
const ActServer steps{{"ActSubType_25"},
                      {.answers = {{cartOfShop, putInOrTakeOut}, {newGoodsOfShop, refreshGoods}, {i64(0), buyCart}}, .day = putOutGoods}};
/// Puts out new goods when one of the day's times for them has come.
const OnTick renewals{OnTick::Features, [](Session& s, double seconds) {
                        constexpr double interval = 5;  // seconds between two looks
                        const double now = s.server.calendar.now();
                        // Goes on only when this tick passes a multiple of 5: from 1004.9 to
                        // 1005.1 the quotients are 200 and 201.
                        if (std::floor(now / interval) == std::floor((now - seconds) / interval)) return;
                        const ServerPlayer player(s);
                        for (auto& act : getActs(player))
                          if (act.open && steps.serves(act) && renewalsToday(act) > act.number(act.keys[Shop::Renewals]))
                            putOutGoods({s, act});
                      }};
}  // namespace

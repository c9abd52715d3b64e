/*
 * Fills the shop's slots, replaces them daily or for diamonds, and counts the luck from purchases.
 * beginDay() and refreshGoods() both put out goods through putOutGoods(), while bringLuck() runs
 * after a sale. All results are stored as numbers of the player, from which MysteryShop is built
 * anew whenever the state is needed.
 */
#include "qngame/events/ActManager/server.h"
#include "core/data/time.h"
#include "qngame/events/ActManager/pages/MysteryShop/MysteryShop.h"

namespace {
using Shop = MysteryShop;

void putOutGoods(ActDesk desk) {
  i64 place = 0;
  for (const i64 goods : drawGoods(desk.act.table<std::vector<Shop::Conf>>("award_show"), Shop::size)) {
    ++place;
    desk.set(desk.act.keys[Shop::Ids] + place, goods);
    desk.set(desk.act.keys[Shop::Percents] + place, 45 + 5 * upTo(10));  // 50 to 95 percent of the full price
  }
  // One number holds the marks of all slots, so clearing it puts every place on sale again.
  desk.set(desk.act.keys[Shop::Bought], 0);
}
Can refreshGoods(ActDesk desk, i64, const std::string&) {
  const Shop now(desk.act);
  if (const Can can = now.canRefresh(); !can) return can;
  if (const Can paid = desk.pay({{{Diamond, now.refreshPrice}}}); !paid) return paid;
  desk.raise(desk.act.keys[Shop::RefreshesToday]);
  putOutGoods(desk);
  return {};
}
// The luck from before this purchase decides. From 0, ten purchases bring it to 100, and the
// eleventh gives the goods nine more times and sets the luck back to 0.
void bringLuck(ActDesk desk, const Deal& bought) {
  const i64 luck = Shop(desk.act).luck;
  const bool isLucky = luck >= Shop::enoughLuck;
  constexpr int timesTheGoods = 10;
  constexpr i64 luckOfAPurchase = 10;
  if (isLucky)
    for (int given = 1; given < timesTheGoods; ++given) desk.give(bought.goods);  // the purchase itself has given them once
  desk.set(desk.act.keys[Shop::Luck], isLucky ? 0 : luck + luckOfAPurchase);
}
void beginDay(ActDesk desk) {
  desk.set(desk.act.keys[Shop::RefreshesToday], 0);
  desk.set(desk.act.keys[Shop::NextRefresh], i64(Time::getZoreTime(desk.act.player->now())) + Time::day);
  putOutGoods(desk);
}
const ActServer steps{{"ActSubType_94", "FestivalType04"},
                      {.answers = {{Shop::refreshGoods, refreshGoods}}, .sold = bringLuck, .day = beginDay}};
}  // namespace

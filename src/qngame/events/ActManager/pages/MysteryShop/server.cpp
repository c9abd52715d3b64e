#include "qngame/events/ActManager/server.h"
#include "core/data/time.h"
#include "qngame/events/ActManager/pages/MysteryShop/MysteryShop.h"

namespace {
using Shop = MysteryShop;

void deal(ActDesk desk) {
  i64 place = 0;
  for (const i64 goods : drawGoods(desk.act.table<std::vector<Shop::Conf>>("award_show"), Shop::size)) {
    ++place;
    desk.set(desk.act.keys[Shop::Ids] + place, goods);
    desk.set(desk.act.keys[Shop::Percents] + place, 45 + 5 * upTo(10));
  }
  desk.set(desk.act.keys[Shop::Bought], 0);
}
Can dealAnew(ActDesk desk, i64, const std::string&) {
  const Shop now(desk.act);
  if (!now.dealsLeft) return "今日刷新次数不足";
  if (const Can paid = desk.pay({{{Diamond, now.dealPrice}}}); !paid) return paid;
  desk.raise(desk.act.keys[Shop::DealsToday]);
  deal(desk);
  return {};
}
void bringLuck(ActDesk desk, const Deal& bought) {
  const i64 luck = Shop(desk.act).luck;
  if (luck >= Shop::enoughLuck)
    for (int more = 1; more < 10; ++more) desk.give(bought.goods);
  desk.set(desk.act.keys[Shop::Luck], luck >= Shop::enoughLuck ? 0 : luck + 10);
}
void beginDay(ActDesk desk) {
  desk.set(desk.act.keys[Shop::DealsToday], 0);
  desk.set(desk.act.keys[Shop::NextDeal], i64(Time::getZoreTime(desk.act.player->now())) + Time::day);
  deal(desk);
}
const ActServer steps{{"ActSubType_94", "FestivalType04"}, {.answers = {{i64(0), dealAnew}}, .sold = bringLuck, .day = beginDay}};
}  // namespace

#include "qngame/events/ActManager/server.h"
#include "qngame/events/ActManager/pages/FlashSale/FlashSale.h"

namespace {
void putOut(ActDesk desk) {
  const auto& keys = desk.act.keys;
  i64 place = keys[FlashSale::FirstSlot];
  for (const i64 goods : drawGoods(desk.act.table<std::vector<FlashSale::Conf>>("pool"), FlashSale::size)) {
    ++place;
    desk.set(place, goods);
  }
  desk.set(keys[FlashSale::Bought], 0);
}
void countSpent(ActDesk desk, const Deal& deal) {
  for (auto& cost : deal.cost) desk.raise(desk.act.keys[FlashSale::Spent], cost.num);
}
const ActServer steps{{"ActSubType_125"}, {.sold = countSpent, .day = putOut}};
}  // namespace

/*
 * Puts out new goods each day and counts the diamonds spent on them. The numbers written here are
 * those that FlashSale reads, and they decide what is for sale and which extra prize is due.
 */
#include "qngame/events/ActManager/server.h"
#include "qngame/events/ActManager/pages/FlashSale/FlashSale.h"

namespace {
void putOutGoods(ActDesk desk) {
  const auto& keys = desk.act.keys;
  i64 key = keys[FlashSale::Slots];
  for (const i64 goods : drawGoods(desk.act.table<std::vector<FlashSale::Conf>>("pool"), FlashSale::size)) {
    // Slots count from 1, so the key moves on before the first number is set.
    ++key;
    desk.set(key, goods);
  }
  // The new goods can be bought again, while the sum spent stays and keeps counting towards the
  // extra prizes.
  desk.set(keys[FlashSale::Bought], 0);
}
void countSpent(ActDesk desk, const Deal& deal) {
  for (auto& cost : deal.cost) desk.raise(desk.act.keys[FlashSale::Spent], cost.num);
}
const ActServer steps{{"ActSubType_125"}, {.sold = countSpent, .day = putOutGoods}};
}  // namespace

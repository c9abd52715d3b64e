/*
 * Resets the daily use counts of two exchange pages, and sends a list of the prizes after a sale
 * on the two picture pages.
 */
#include "qngame/events/ActManager/server.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/events/Festival/pages/Exchange/FestivalExchange.h"

namespace {
void beginDay(ActDesk desk) {
  for (auto& row : FestivalExchange(desk.act).rows) desk.set(row.key, 0);
}
const ActServer daily{{"FestivalType05", "FestivalType2_05"}, {.day = beginDay}};

void sendPrize(ActDesk desk, const Deal& deal) {
  // The two lists run in parallel: index i in both means the same prize.
  s2c::fest_pt_result result{deal.operation, {}, {}};
  for (auto& goods : deal.goods) {
    result.itemtypes.push_back(goods.itemtype);
    result.nums.push_back(goods.num);
  }
  desk.session.send(result);
}
const ActServer pictures{{"FestivalType3_05", "FestivalType3_06"}, {.sold = sendPrize}};
}  // namespace

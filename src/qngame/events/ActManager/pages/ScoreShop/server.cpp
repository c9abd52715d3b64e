/*
 * Runs the shop for points: a slain monster adds one point, and a sale takes the ware's price off
 * again. Exchange requests go to handDeal() with the number of the ware.
 */
#include "qngame/events/ActManager/server.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/events/ActManager/pages/ScoreShop/ScoreShop.h"

namespace {
void payWithPoints(ActDesk desk, const Deal& deal) {
  const i64 ware = deal.operation;
  // deal.cost is empty for points, so the price is looked up here.
  const i64 price = nth(ScoreShop(desk.act).wares, ware).conf->req_num;
  desk.raise(desk.act.keys[ScoreShop::Score], -price);
}
/// Each slain monster brings a point.
void earn(ActDesk desk, i64) { desk.raise(desk.act.keys[ScoreShop::Score]); }
const Answer<c2s::exchange_mt_score_prize> points{
    [](Session& s, const c2s::exchange_mt_score_prize& m) { handDeal(s, "ActSubType_53", m.ware); }};
const ActServer steps{{"ActSubType_53"}, {.sold = payWithPoints, .stage = beginAnew, .killed = earn}};
}  // namespace

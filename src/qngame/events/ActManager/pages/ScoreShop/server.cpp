#include "qngame/events/ActManager/server.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/events/ActManager/pages/ScoreShop/ScoreShop.h"

namespace {
void takePoints(ActDesk desk, const Deal& deal) {
  desk.raise(desk.act.keys[ScoreShop::Score], -nth(ScoreShop(desk.act).wares, deal.operation).conf->req_num);
}
/// Each slain monster brings a point.
void earn(ActDesk desk, i64) { desk.raise(desk.act.keys[ScoreShop::Score]); }
const Answer<c2s::exchange_mt_score_prize> points{
    [](Session& s, const c2s::exchange_mt_score_prize& m) { handDeal(s, "ActSubType_53", m.ware); }};
const ActServer steps{{"ActSubType_53"}, {.sold = takePoints, .stage = beginAnew, .killed = earn}};
}  // namespace

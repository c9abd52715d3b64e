#include "qngame/events/ActManager/server.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/events/ActManager/pages/ScoreShop/ScoreShop.h"

namespace {
void takePoints(ActDesk desk, const Deal& deal) {
  const ScoreShop now(desk.act);
  if (!now.item) desk.raise(desk.act.keys[ScoreShop::Score], -nth(now.wares, deal.operation).conf->req_num);
}
/// A monster is a point; where things are asked for, one in ten leaves one.
void earn(ActDesk desk, i64) {
  const ScoreShop now(desk.act);
  if (!now.item)
    desk.raise(desk.act.keys[ScoreShop::Score]);
  else if (upTo(10) == 1)
    desk.give({{{now.item, 1}}});
}
const ActServer once{{"ActSubType_38"}, {.sold = takePoints, .killed = earn}};
const Answer<c2s::exchange_mt_score_prize> points{
    [](Session& s, const c2s::exchange_mt_score_prize& m) { handDeal(s, "ActSubType_53", m.ware); }};
const ActServer staged{{"ActSubType_53"}, {.sold = takePoints, .stage = beginAnew, .killed = earn}};
}  // namespace

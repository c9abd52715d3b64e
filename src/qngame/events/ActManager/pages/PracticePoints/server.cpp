/*
 * Answers the page's requests for practice points and settles what is left when the event closes.
 * A request numbered pointsWanted takes the free batch or buys one; one with the page's own number
 * spends points on a drill. The handlers build a PracticePoints from the act, decide by it and
 * write the new balance through hold().
 */
#include "qngame/events/ActManager/server.h"
#include "localserver/growth.h"
#include "localserver/serverplayer.h"
#include "localserver/world.h"
#include "qngame/dungeons/PracticeRoom/server.h"
#include "qngame/events/ActManager/pages/PracticePoints/PracticePoints.h"
#include "qngame/shared/character/globalMessages.h"

namespace {
// Overwrites the balance, so callers pass the new total and not the difference.
void hold(ActDesk desk, i64 points) { setModule(desk.session, MODULE_TYPE_START_SERVER_G, PracticePoints::heldKey, points); }

Can takeFree(ActDesk desk, const PracticePoints& now) {
  if (now.freeTaken) return "今日已领取";
  desk.set(desk.act.keys[PracticePoints::FreeTaken], 1);
  hold(desk, now.held + now.conf->count);
  return {};
}
Can buy(ActDesk desk, const PracticePoints& now) {
  if (!now.freeTaken) return "请先领取免费练功点";
  // A refused payment returns before the count or the balance changes.
  if (const Can paid = desk.pay({{{Diamond, now.price}}}); !paid) return paid;
  desk.raise(desk.act.keys[PracticePoints::Bought], now.conf->count);
  hold(desk, now.held + now.conf->count);
  return {};
}
Can drill(ActDesk desk, i64, const std::string&) {
  const PracticePoints now(desk.act);
  if (const Can can = now.canDrill(); !can) return can;
  if (World(desk.session).refusesTravel()) return {};  // the player has been shown why
  i64 points = now.held;                               // enterDrillGround() leaves in `points` what the ground has no room for
  const Can entered = enterDrillGround(desk.session, bestDrillGround(desk.session, now.conf->map_id), points);
  // With room for 100 of 400 points, 300 are stored here; a failed entry leaves the balance alone.
  if (entered) hold(desk, points);
  return entered;
}
Can bringPoints(ActDesk desk, i64 operation, const std::string&) {
  const PracticePoints now(desk.act);
  // Applies to the free batch too, although only bought points count towards the limit.
  if (now.isSoldOut()) return "已告罄";
  return operation == PracticePoints::TakeFree ? takeFree(desk, now) : buy(desk, now);
}
/// Turns the remaining points into experience once the event is over.
void turnIntoExperience(ActDesk desk) {
  const PracticePoints now(desk.act);
  const auto isOn = [&](const Act& act) { return act.open && act.view == desk.act.view; };  // the event may have opened again
  if (!now.held || std::ranges::any_of(getActs(*desk.act.player), isOn)) return;
  // `now` still has the old amount, which the experience and the message below need.
  hold(desk, 0);
  gainExperience(desk.session, drillExperience(desk.session, now.conf->map_id, now.held));
  desk.session.send(s2c::server_tip{text("练功豪礼已结束，剩余的%s练功点已化为经验", now.held)});
}
const ActServer steps{{"ActSubType_49"},
                      {.answers = {{PracticePoints::pointsWanted, bringPoints}, {RequestNumber{}, drill}}, .closed = turnIntoExperience}};
}  // namespace

#include "qngame/events/ActManager/server.h"
#include "qngame/dungeons/PracticeRoom/server.h"
#include "qngame/events/ActManager/pages/PracticePoints/PracticePoints.h"

namespace {
void hold(ActDesk desk, i64 points) { setModule(desk.session, MODULE_TYPE_START_SERVER_G, PracticePoints::heldKey, points); }

Can takeFree(ActDesk desk, const PracticePoints& now) {
  if (now.freeTaken) return "今日已领取";
  desk.set(desk.act.keys[PracticePoints::FreeTaken], 1);
  hold(desk, now.held + now.conf->count);
  return {};
}
Can buy(ActDesk desk, const PracticePoints& now) {
  if (!now.freeTaken) return "请先领取免费练功点";
  if (const Can paid = desk.pay({{{Diamond, now.price}}}); !paid) return paid;
  desk.raise(desk.act.keys[PracticePoints::Bought], now.conf->count);
  hold(desk, now.held + now.conf->count);
  return {};
}
Can answer(ActDesk desk, i64 operation, const std::string&) {
  const PracticePoints now(desk.act);
  if (operation == PracticePoints::Drill) {
    if (!now.held) return "练功点不足";
    i64 points = now.held;
    const Can entered = enterDrillGround(desk.session, now.conf->map_id, points);
    if (entered) hold(desk, points);
    return entered;
  }
  if (now.isSoldOut()) return "已告罄";
  return operation == PracticePoints::TakeFree ? takeFree(desk, now) : buy(desk, now);
}
const ActServer steps{{"ActSubType_49"}, {.answers = {{"new_index2", answer}}}};
}  // namespace

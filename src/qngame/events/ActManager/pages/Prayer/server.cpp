#include "qngame/events/ActManager/server.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/events/ActManager/pages/Prayer/Prayer.h"

static void sendPrize(ActDesk desk, const Deal& deal) {
  s2c::gs_pray_prize prize;
  for (auto& [type, num] : deal.goods) {
    const i64 unit = Prayer::experiencePerUnit(desk.act.player->character(type == Prayer::heroExperience));
    prize.itemtypes.push_back(type);
    prize.nums.push_back(num / unit);  // the client multiplies it again
  }
  desk.session.send(prize);
}
static const ActServer steps{{"ActTypeKFQF"}, {.sold = sendPrize}};

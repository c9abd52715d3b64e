/*
 * When a blessing is sold, sends the client its experience as parallel lists of item types and
 * amounts.
 */
#include "qngame/events/ActManager/server.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/events/ActManager/pages/Prayer/Prayer.h"

static void sendExperience(ActDesk desk, const Deal& blessing) {
  s2c::gs_pray_prize prize;
  for (auto& [type, experience] : blessing.goods) {
    const i64 unit = Prayer::experiencePerUnit(desk.act.player->character(type == TASK_PRIZE_TYPE_HERO_EXP));
    prize.itemtypes.push_back(type);
    // Drops a remainder below one unit, so slightly less can be shown.
    prize.nums.push_back(experience / unit);  // the client multiplies it again
  }
  desk.session.send(prize);
}
static const ActServer steps{{"ActTypeKFQF"}, {.sold = sendExperience}};

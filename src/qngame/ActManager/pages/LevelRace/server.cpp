/*
 * Keeps a shared count for each row of the race, one higher whenever one of its prizes has been
 * handed out.
 */
#include "qngame/ActManager/server.h"
#include "qngame/ActManager/pages/LevelRace/LevelRace.h"

static void countPrize(ActDesk desk, const Deal& deal) {
  const LevelRace now(desk.act);
  const auto type = SystemType(desk.act["system_data_type"].number());
  // Places start at 1: the third row is counted at 3.
  const i64 place = std::ranges::find(now.rows, deal.operation, &Deal::operation) - now.rows.begin() + 1;
  setShared(desk.session, type, place, desk.act.player->shared(type)[place] + 1);
}
static const ActServer steps{{"ActTypeQMCJ"}, {.sold = countPrize}};

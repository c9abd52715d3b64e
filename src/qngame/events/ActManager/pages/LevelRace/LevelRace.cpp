/*
 * Joins each tier of the page's table with the player's progress, the prizes left on the server
 * and the player's own claim.
 */
#include "qngame/events/ActManager/pages/LevelRace/LevelRace.h"

#include "qngame/shared/TargetTask/Targets.h"

LevelRace::LevelRace(const Act& act) : day(act.day()) {
  const auto& counts = act.player->shared(SystemType(act["system_data_type"].number()));
  for (auto& tier : act.table<Tier>("awardConf")) {
    // Counts from 1 in table order and names both the shared count and the claim flag, so
    // reordering the table would mix up stored claims.
    const i64 place = std::ssize(rows) + 1;
    const i64 have = getTargetTaskPro(*act.player, goalOf(act, tier));
    const i64 left = std::max<i64>(0, tier.limitNum - counts[place]);
    const Deal prize = act.prize(tier.index, left > 0 && have >= tier.req_value, tier.award, act.keys[Claims], place);
    rows.push_back({{prize, have, left}, &tier});
  }
}

/*
 * Keeps the client's copy of the night battle's board. An answer is merged into the map by rank,
 * then an event tells the listeners, and the message of the battle's end opens the window of
 * results.
 */
#include "qngame/contests/NightFight/NightFightController.h"

#include "core/data/config.h"
#include "core/ui/view.h"

static const Controller<NightFightController> controller{197};

Found<NightFightPrize> NightFightConst::prizeOf(i64 rank) {
  Found<NightFightPrize> prize;
  // Later rows overwrite earlier ones, so the table must ascend by rank: with rows for 1, 2 and 4,
  // rank 3 gets the row of 2.
  for (auto& row : table<NightFightPrize>().all())
    if (row.rank <= rank) prize = &row;
  return prize;
}
NightFightController::NightFightController() {
  receive<&NightFightController::passinoate_night_battle_rank_info, &NightFightController::night_battle_end>();
}
void NightFightController::passinoate_night_battle_rank_info(const s2c::passinoate_night_battle_rank_info& m) {
  // The length of orders decides; valueAt covers lists that are shorter.
  for (size_t i = 0; i < m.orders.size(); ++i)
    rankData[m.orders[i]] = {valueAt(m.ids, i), valueAt(m.names, i), valueAt(m.scores, i), valueAt(m.kill_nums, i)};
  myRankData = {m.user_score, m.user_order};
  dispatch(Event::NightFightRankChange{});
}
void NightFightController::night_battle_end(const s2c::night_battle_end&) { the<ViewManager>().open("NightFightEndBase"); }

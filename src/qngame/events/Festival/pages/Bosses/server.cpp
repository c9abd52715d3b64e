/*
 * Tells which festival bosses stand on a map and gives out loot when one of them falls. Both
 * handlers walk the same lists through eachBoss, so a boss counts here only while its act is open.
 * After a kill, keepBossAway holds the boss back for 1800 seconds.
 */
#include "qngame/events/ActManager/server.h"
#include "localserver/additions.h"
#include "localserver/blow.h"
#include "localserver/bosses.h"
#include "localserver/serverplayer.h"
#include "qngame/events/Festival/pages/Bosses/FestivalBosses.h"
#include "qngame/shared/world/MainTown.h"
#include "qngame/shared/world/WorldData.h"

namespace {
/// Calls run(boss, act) for each boss of the current festival.
template <class F> void eachBoss(Session& s, F run) {
  const ServerPlayer player(s);
  for (auto& act : getActs(player))
    if (act.open && (act.view == "FestivalType07" || act.view == "FestivalType20"))
      for (auto& boss : FestivalBosses(act).conf->monster_list) run(boss, act);
}
const EventMap town{mainTown, fairOdds};
const Visitors bosses{[](Session& s, i64 map) {
  std::vector<Visitors::Monster> here;
  eachBoss(s, [&](auto& boss, auto&) {
    if (boss.mapid == map) here.push_back({boss.monsterId, {boss.x, boss.y}});
  });
  return here;
}};
const OnKill fallen{[](Session& s, i64 monster) {
  constexpr i64 halfAnHour = 1800;
  if (const auto row = getMonster(monster); !row || !row->type) return;  // ordinary monsters don't count
  eachBoss(s, [&](auto& boss, auto& act) {
    if (boss.monsterId != monster) return;
    keepBossAway(s, monster, halfAnHour);
    const auto drops = FestivalBosses(act).drops;  // the same loot as on the page
    // Each piece is drawn on its own, so the two may be the same.
    for (int pieces = 2; pieces; --pieces) giveGoods(s, std::array{oneOf(drops)});
  });
}};
}  // namespace

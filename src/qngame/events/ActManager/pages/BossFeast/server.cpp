/*
 * Lets a player fight the boss of a running feast and records its death. Each step builds a
 * BossFeast anew, so the clock and the kept death decide together whether join is allowed.
 */
#include "qngame/events/ActManager/server.h"
#include "localserver/serverplayer.h"
#include "localserver/world.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/events/ActManager/pages/BossFeast/BossFeast.h"

namespace {
const Kept<BossFeastDeath> bossFeastDeath{"BossFeastDeath"};
Can join(ActDesk desk, i64, const std::string&) {
  const BossFeast feast(desk.act);
  if (const Can can = feast.canFight(); !can) return can;
  return fightBoss(desk.session, BossFeast::map, feast.conf->monster_type);
}
void noteDeath(ActDesk desk, i64 monster) {
  const BossFeast feast(desk.act);
  const bool isHere = World(desk.session).getMap() == BossFeast::map;  // the same boss also appears on other maps
  if (monster != feast.conf->monster_type || !isHere || !feast.isRunning()) return;
  // Day and slot are kept together, so a death at feast 1 closes neither feast 2 of that day nor
  // feast 1 of the next, and no daily reset is needed.
  desk.session.character.part<BossFeastDeath>() = {Time::yyyymmdd(desk.act.player->now()), feast.slot};
  constexpr i64 dead = 1;
  desk.session.send(s2c::start_server_boss_status{dead});
}
const ActServer steps{{"ActTypeMSXS"}, {.answers = {{i64(0), join}}, .killed = noteDeath}};
const OnEnter feast{OnEnter::Features, [](Session& s) {
                      const ServerPlayer player(s);
                      for (auto& act : getActs(player))
                        if (act.open && steps.serves(act)) s.send(s2c::start_server_boss_status{BossFeast(act).isBossDead});
                    }};
}  // namespace

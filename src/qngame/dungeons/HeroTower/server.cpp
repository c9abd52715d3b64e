#include "base/chance.h"
#include "localserver/belongings.h"
#include "localserver/blow.h"
#include "localserver/dungeon.h"
#include "localserver/modules.h"
#include "localserver/serverplayer.h"
#include "localserver/spoils.h"
#include "qngame/dungeons/HeroTower/HeroTowerController.h"
#include "qngame/shared/world/WorldData.h"

namespace {
using namespace HeroTowerConst;
const KeptNumbers numbers{MODULE_TYPE_MONSTER_TOWER};

const OnDay newDay{OnDay::Counts, [](Session& s) { numbers.set(s, TOWER_SECRET_USED, 0); }};

/// The guard of a floor. There are thirty kinds of guards, each for several floors in a row.
i64 guardOf(i64 floor) {
  constexpr i64 first = 4360501, kinds = 30;
  return first + (floor - 1) * kinds / i64(table<MonsterTowerData>().size());
}
/// Only a victory counts and brings the floor's prize, not a fight whose time is up.
void endFloor(Session& s, i64 floor, const DungeonEnd& end) {
  if (end.won) {
    numbers.set(s, TOWER_HIGHEST, floor);
    numbers.set(s, TOWER_SECONDS, std::max<i64>(1, i64(end.seconds)));  // 0 would mean that the time isn't known
  }
  s.send(s2c::chall_mt_result{floor, end.won});
  if (const auto row = table<MonsterTowerData>().find(floor); row && end.won) giveAwards(s, row->prize_types, row->prize_nums);
}
const Answer<c2s::enter_monster_tower> climb{[](Session& s, const c2s::enter_monster_tower&) {
  const ServerPlayer player(s);
  const i64 floor = TowerProgress(player).highest + 1;
  if (const Can can = canClimb(player); !can) return s.refuse(can);
  s.refuseUnless(enterDungeon(s, {.map = towerMap,
                                  // fairOdds makes the guard strong enough: as weak as in the table of monsters, it would fall at once
                                  .foes = {{.monster = guardOf(floor), .odds = fairOdds}},
                                  .seconds = mostSeconds,
                                  .toLoot = 0,  // the client has its own delay before it shows the result
                                  .ended = [floor](Session& session, const DungeonEnd& end) { endFloor(session, floor, end); }}));
}};

/// Gives the player the loot of a boss in the secret area: by chance, three different items of those that its page shows. Returns the
/// message that shows them.
s2c::sd_secret_area_result giveLoot(Session& s, i64 layer) {
  const auto drops = getDropShowData(nth(X_SA_BOSS_LIST, layer), playerOf(s));
  List possible = drops ? drops->drop_show_item : List();
  s2c::sd_secret_area_result loot;
  for (int n = 0; n < 3 && !possible.empty(); ++n) {
    const auto item = possible.begin() + below(std::ssize(possible));
    const i64 num = dropCount(layer, *item);
    Belongings(s).give(*item, num);
    loot.item_types.push_back(*item);
    loot.item_nums.push_back(num);
    possible.erase(item);
  }
  return loot;
}
Foes bossOf(i64 layer) { return {.monster = nth(X_SA_BOSS_LIST, layer), .odds = fairOdds}; }
void countEntry(Session& s) { numbers.raise(s, TOWER_SECRET_USED); }
const Answer<c2s::quick_pick> pick{[](Session& s, const c2s::quick_pick&) {
  for (i64 withoutRoom : Spoils(s).pickAll()) s.send(s2c::pick_item_mail{withoutRoom});
}};
const Answer<c2s::enter_mt_secret_area> fight{[](Session& s, const c2s::enter_mt_secret_area& m) {
  if (const Can can = TowerProgress(ServerPlayer(s)).canEnter(m.layer); !can) return s.refuse(can);
  s.refuseUnless(enterDungeon(s, {.map = secretMap,
                                  .foes = {bossOf(m.layer)},
                                  .seconds = 300,
                                  .toLoot = timeToLoot,
                                  .ended = [layer = m.layer](Session& session, const DungeonEnd& end) {
                                    countEntry(session);
                                    World(session).leave();
                                    if (!end.won) return session.refuse("挑战失败");
                                    numbers.set(session, TOWER_SECRET_KILLED, std::max(layer, numbers.get(session, TOWER_SECRET_KILLED)));
                                    session.send(giveLoot(session, layer));
                                  }}));
}};
const Answer<c2s::sd_mt_secret_area> sweep{[](Session& s, const c2s::sd_mt_secret_area& m) {
  if (m.layer > numbers.get(s, TOWER_SECRET_KILLED)) return s.refuse("请先击败该层BOSS");
  if (const Can can = TowerProgress(ServerPlayer(s)).canEnter(m.layer); !can) return s.refuse(can);
  countEntry(s);
  World(s).sweep(std::array{bossOf(m.layer)});
  s.send(giveLoot(s, m.layer));
}};
}  // namespace

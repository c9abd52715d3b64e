#include "core/data/config.h"
#include "localserver/activities.h"
#include "localserver/additions.h"
#include "localserver/bosses.h"
#include "localserver/car.h"
#include "localserver/combat.h"
#include "localserver/growth.h"
#include "localserver/turns.h"
#include "localserver/world.h"
#include "localserver/worldstate.h"
#include "qngame/dungeons/BossSystem/BossMaps.h"
#include "qngame/dungeons/Treasure/server.h"
#include "qngame/shared/world/Fields.h"
#include "qngame/shared/world/MainTown.h"

// The ways between maps. Where a player goes on, once an event, a dungeon, a journey or a lost line has ended, follows from two places that
// his account remembers:
//   field  where he hunted last
//   back   where he came from, or his field, if he would be idle there
// Both are written as he leaves a map (rememberWay), and read as it says beside each way below. Without them he goes to the field that
// suits his level.

namespace {
/// Whether the player hunts on a map. A treasure map may have led him to any: where he has only dug, he doesn't.
bool isHuntedOn(Session& session, i64 map) { return isInhabited(map) && map != session.character.part<Digging>().dug; }
/// Where a boss meets each player alone, nobody else comes once it has fallen.
bool isWon(Session& session, i64 map) {
  const auto stands = [&](const BossPosition& p) { return isBoss(p.monsterId) && bossStands(session, p.monsterId); };
  return isOwnLand(map) && std::ranges::none_of(table<BossPosition>().group(map), stands);
}
struct NpcTeleport {
  i64 mapid, posx, posy;
};
}  // namespace

MapCell World::entrance(i64 map) {
  const auto ways = table<NpcTeleport>().all();
  const auto way = std::ranges::find(ways, map, &NpcTeleport::mapid);
  return way == ways.end() ? MapCell{8, 90} : MapCell{way->posx, way->posy};
}
void World::rememberWay(i64 next) {
  if (!state.map || next == state.map || isActivityMap(state.map)) return;  // a lost line leads back to where he was
  const Whereabouts::Place here{state.map, state.me.cell()};
  // Of lands of bosses, one hunts in those that are free. No event of the town leads back abroad.
  const bool isField = isBossLand(state.map) ? isBossField(state.map) : isHuntedOn(session, state.map);
  if (isField && !isAcrossServers(state.map)) stay.field = here;
  if (!isActivityMap(next)) session.character.part<Digging>().dug = 0;  // a vault leads back there
  // Heralds of the day's events stand in the town, where there is nothing to hunt. Where a boss has fallen, nobody else comes.
  const bool isEvent = War::on(next) || std::ranges::count(EventMap::inOrder(), next, &EventMap::map);
  const bool wouldBeIdle = state.fight.isOver || (state.map == mainTown && isEvent);
  stay.back = wouldBeIdle ? stay.field : here;
}
void World::enterField() { enterMap(fieldForLevel(session.character.level, turnsOf(session, OfPlayer))->mapid); }
/// From an event or a dungeon: back.
void World::leave() {
  if (!isActivityMap(stay.map) || state.hasGoneOn) return;
  if (!stay.back.map) return enterField();
  const auto back = stay.back;
  enterMap(back.map, back.cell);
}
/// From what was held in the town: to his field. In the town he would stand idle, unless he brings a cart through it, or takes part in what
/// is still held.
void World::leaveTown() {
  const auto holds = [this](auto* event) { return event->holds(session); };
  if (state.map != mainTown || Car(session).place() || std::ranges::any_of(TownEvent::inOrder(), holds)) return;
  const auto field = stay.field;
  field.map ? enterMap(field.map, field.cell) : enterField();
}
/// Who has put the game aside leaves a dungeon, too, and stays if he hunts where that leads: he may have paid for it. Else his field takes
/// him if it is one of bosses, which leave far more; an ordinary one may have been a whim, so he goes to that of his level.
void World::huntOn() {
  leave();
  if (isHuntedOn(session, state.map) && !state.fight.isOver) return;
  const auto field = stay.field;
  isBossField(field.map) ? enterMap(field.map, field.cell) : enterField();
}
/// A fight against time, or against a boss of one's own, has cost something, which would be lost: only its exit, which asks, leads away.
Can World::mayGo() const {
  const bool isPaidFor = state.fight.until || isOwnLand(state.map);
  return isActivityMap(state.map) && isPaidFor && countFoes() ? "当前场景无法直接跳转场景，请先退出" : Can();
}
bool World::holds() {
  const Can may = mayGo();
  if (may) return false;
  session.refuse(may);
  tell(s2c::actor_move{state.me.info.role_id, state.me.info.pos_x, state.me.info.pos_y, 0});  // the client awaits another map
  return true;
}
/// With a login or a new line: to where he was, but back from a fight that is over by now.
void World::comeBack() {
  state.manaTold = -1;  // the client has forgotten both
  setAttributes(session, OfPlayer, {ROLEATTRIB_ANGER}, {state.anger});
  const auto* war = War::on(stay.map);
  const bool isEnded = stay.fights || (war && !isHeld(session, war->activity)) || isWon(session, stay.map);
  if (isEnded && isActivityMap(stay.map))
    leave();
  else
    enterMap(stay.map, stay.at);
  Combat(session).drawMana(0);
}
/// Who rises in the town isn't led back to whoever has beaten him: if that was in his field, the one before is his field again.
void World::revive(ReviveWhere where) {
  auto& me = state.me;
  if (!me.isDead()) return;
  me.info.hp = me.info.max_hp;
  if (where != REVIVE_TOWN) return tell(s2c::actor_revive{me.info.role_id, me.info.hp});
  if (isActivityMap(state.map)) return leave();  // from an event or dungeon he goes on as before
  const i64 fell = state.map;
  const auto before = stay.field;
  enterMap(mainTown);
  if (stay.field.map == fell) stay.field = before.map == fell ? Whereabouts::Place() : before;
}

// ---- other servers ----

void World::goAbroad(i64 map) {
  constexpr i64 crossServer = 9001;
  if (!getScene(map)) throw Error(text("no map %s", map));
  if (holds()) return;
  leave();  // no event or dungeon waits for him
  rememberWay(map);
  if (!stay.homeMap) {
    const auto home = stay.back.map ? stay.back : Whereabouts::Place{stay.map, stay.at};
    stay.homeMap = home.map, stay.homeAt = home.cell;
  }
  stay.map = map, stay.at = entrance(map);
  session.server.sendAbroad(session, crossServer);
}
/// Whoever falls abroad, or goes on to a land of his own server, is home.
void World::endJourney(i64 next) {
  if (!session.crossServer || !stay.homeMap || isAcrossServers(next) || isActivityMap(next)) return;
  session.crossServer = stay.homeMap = 0;
  session.server.sendCalendar();
}
/// Whose line is lost abroad finds himself at home. An event or a dungeon that he had joined there is held at home, too: he is back in it,
/// and its exit leads to where he was before his journey.
void World::comeHome() {
  if (const Whereabouts::Place home{std::exchange(stay.homeMap, 0), stay.homeAt}; home.map) {
    if (isActivityMap(stay.map))
      stay.back = home;
    else
      stay.map = home.map, stay.at = home.cell;
  }
  // Earlier servers led players back to a camp abroad, where whoever is at home finds no button that leads out.
  const auto isCamp = [](i64 map) { return isAcrossServers(map) && !isActivityMap(map) && !isBossLand(map); };
  for (auto* way : {&stay.back, &stay.field})
    if (isCamp(way->map)) *way = {};
  if (isCamp(stay.map)) stay.map = 0;
}

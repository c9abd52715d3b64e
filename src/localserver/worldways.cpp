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

// The ways between maps. When an event, a dungeon, a journey or a lost connection has ended, two places that the account remembers decide
// where the player goes on:
//   field  where the player hunted last
//   back   where the player came from; or their field, if they would be idle in the place that they came from
// rememberWay() sets both when the player leaves a map. Without them, the player goes to the field that suits their level.

namespace {
/// Whether the player hunts on that map. A treasure map may lead to any map: where players have only dug, they don't hunt.
bool isHuntedOn(Session& session, i64 map) { return isInhabited(map) && map != session.character.part<Digging>().dug; }
/// Whether the player has felled the boss of a map where each player meets it alone: nobody else comes there any more.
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
  constexpr MapCell usual{8, 90};  // for maps to which no teleporter leads
  return way == ways.end() ? usual : MapCell{way->posx, way->posy};
}
void World::rememberWay(i64 next) {
  // After a lost connection the player only comes back to the same map, and the way back from an event or a dungeon is known already.
  if (!state.map || next == state.map || isActivityMap(state.map)) return;
  const Whereabouts::Place here{state.map, state.me.cell()};
  // Lands of bosses count as fields if neither the way in nor the loot costs anything. Lands of the cross server never count, since events
  // of the town couldn't lead back there.
  const bool isField = isBossLand(state.map) ? isBossField(state.map) : isHuntedOn(session, state.map);
  if (isField && !isAcrossServers(state.map)) whereabouts.field = here;
  // The field of the last dig doesn't count as one where the player hunts, until they go elsewhere. From an event or a vault they come back
  // to it.
  if (!isActivityMap(next)) session.character.part<Digging>().dug = 0;
  // Back here, the player would be idle if the fight is over, or if this is the town, where they only were on their way to an event.
  const bool isEvent = War::on(next) || std::ranges::count(EventMap::inOrder(), next, &EventMap::map);
  const bool wouldBeIdle = state.fight.isOver || (state.map == mainTown && isEvent);
  whereabouts.back = wouldBeIdle ? whereabouts.field : here;
}
void World::enterField() { enterMap(fieldForLevel(session.character.level, turnsOf(session, OfPlayer))->mapid); }
void World::leave() {
  if (!isActivityMap(whereabouts.map) || state.hasGoneOn) return;  // hasGoneOn: the player has left by another way already
  if (!whereabouts.back.map) return enterField();
  const auto back = whereabouts.back;
  enterMap(back.map, back.cell);
}
/// In the town the player would stand idle after an event, unless they bring a cart through it, or take part in another event there.
void World::leaveTown() {
  const auto isJoined = [this](auto* event) { return event->isJoined(session); };
  if (state.map != mainTown || Car(session).place() || std::ranges::any_of(TownEvent::inOrder(), isJoined)) return;
  const auto field = whereabouts.field;
  if (field.map)
    enterMap(field.map, field.cell);
  else
    enterField();
}
/// First leaves an event or a dungeon. If the player then stands on a map where they hunt, and the fight there isn't over, they stay there,
/// as they may have paid for it. Otherwise the player goes to their last field if it is one of bosses, since bosses leave far more. An
/// ordinary field may have been a whim: instead of it, the player goes to the field for their level.
void World::huntOn() {
  leave();
  if (isHuntedOn(session, state.map) && !state.fight.isOver) return;
  const auto field = whereabouts.field;
  if (isBossField(field.map))
    enterMap(field.map, field.cell);
  else
    enterField();
}
/// A fight against time, or against a boss of the player's own, has cost something that would be lost. Only the exit, which asks first,
/// leads away from it.
Can World::mayGo() const {
  const bool isPaidFor = state.fight.until || isOwnLand(state.map);
  return isActivityMap(state.map) && isPaidFor && countFoes() ? "当前场景无法直接跳转场景，请先退出" : Can();
}
bool World::refusesTravel() {
  const Can may = mayGo();
  if (may) return false;
  session.refuse(may);
  // The client expects another map. This message makes it keep the player where they are.
  tell(s2c::actor_move{state.me.info.role_id, state.me.info.pos_x, state.me.info.pos_y, 0});
  return true;
}
/// At a login or with a new connection: back to where the player was, but out of a fight that is over by now.
void World::comeBack() {
  state.manaTold = -1;  // the client has forgotten mana and anger
  setAttributes(session, OfPlayer, {ROLEATTRIB_ANGER}, {state.anger});
  const auto* war = War::on(whereabouts.map);
  const bool isEnded = whereabouts.fights || (war && !isHeld(session, war->activity)) || isWon(session, whereabouts.map);
  if (isEnded && isActivityMap(whereabouts.map))
    leave();
  else
    enterMap(whereabouts.map, whereabouts.at);
  Combat(session).renewMana();
}
/// Players who come back to life in the town aren't led back to whoever has beaten them. If they fell where they hunted, the field where
/// they hunted before counts again, unless that was the same map.
void World::revive(ReviveWhere where) {
  auto& me = state.me;
  if (!me.isDead()) return;
  me.info.hp = me.info.max_hp;
  if (where != REVIVE_TOWN) return tell(s2c::actor_revive{me.info.role_id, me.info.hp});
  if (isActivityMap(state.map)) return leave();  // out of an event or a dungeon, to where the player was before
  const i64 mapOfFall = state.map;
  const auto fieldBefore = whereabouts.field;
  enterMap(mainTown);  // makes the map of the fall the player's field if they hunted there
  if (whereabouts.field.map == mapOfFall) whereabouts.field = fieldBefore.map == mapOfFall ? Whereabouts::Place() : fieldBefore;
}

// ---- other servers ----

void World::goToCrossServer(i64 map) {
  constexpr i64 crossServer = 9001;
  if (!getScene(map)) throw Error(text("MapData has no map %s", map));
  if (refusesTravel()) return;
  leave();  // events and dungeons don't wait for the player
  rememberWay(map);
  if (!whereabouts.homeMap) {
    const auto home = whereabouts.back.map ? whereabouts.back : Whereabouts::Place{whereabouts.map, whereabouts.at};
    whereabouts.homeMap = home.map;
    whereabouts.homeAt = home.cell;
  }
  whereabouts.map = map;
  whereabouts.at = entrance(map);
  session.server.sendToCrossServer(session, crossServer);
}
/// Players who fall on the cross server, or go on to a land of their own server, are home again.
void World::endJourney(i64 next) {
  if (!session.crossServer || !whereabouts.homeMap || isAcrossServers(next) || isActivityMap(next)) return;
  session.crossServer = whereabouts.homeMap = 0;
  session.server.sendCalendar();
}
/// Players who lose their connection on the cross server are at home afterwards. From an event or a dungeon that they had joined there, the
/// way back then leads to where they were before the journey.
void World::comeFromCrossServer() {
  if (const Whereabouts::Place home{std::exchange(whereabouts.homeMap, 0), whereabouts.homeAt}; home.map) {
    if (isActivityMap(whereabouts.map)) {
      whereabouts.back = home;
    } else {
      whereabouts.map = home.map;
      whereabouts.at = home.cell;
    }
  }
  // Earlier versions led players back to a camp of the cross server. Players who are at home find no button there that leads out.
  const auto isCamp = [](i64 map) { return isAcrossServers(map) && !isActivityMap(map) && !isBossLand(map); };
  for (auto* way : {&whereabouts.back, &whereabouts.field})
    if (isCamp(way->map)) *way = {};
  if (isCamp(whereabouts.map)) whereabouts.map = 0;
}

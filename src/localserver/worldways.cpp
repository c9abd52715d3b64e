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
/// Whether each fight against the boss of that map has a price.
bool isPaidEachTime(i64 map) {
  bool isPaid = true;  // stays so if a table of bosses can't be read: no map may then be entered without paying
  protect("the way back", [&] {
    const auto land = getMapDataByMapId(map);
    isPaid = isOwnLand(map) || (land && land->kind() == GBBOSS);
  });
  return isPaid;
}
bool hasStandingBoss(Session& session, i64 map) {
  return std::ranges::any_of(table<BossPosition>().group(map),
                             [&](const BossPosition& p) { return isBoss(p.monsterId) && bossStands(session, p.monsterId); });
}
/// Whether the player has beaten the boss for which they paid. They have nothing left to do on that map. If a dungeon led them back there,
/// they might meet the revived boss without paying again.
bool isWon(Session& session, i64 map) { return isPaidEachTime(map) && !hasStandingBoss(session, map); }
/// Once the player goes on to another land, the map where they last dug may count as a hunting ground again. An event, a vault or a map of
/// the cross server is no such land, since the player comes back from it.
void forgetDigging(Session& session, i64 nextMap) {
  if (!isActivityMap(nextMap) && !isAcrossServers(nextMap)) session.character.part<Digging>().dug = 0;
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
  // A player who came back here would be idle if the fight is over, or if this is the town, which was only on their way to an event.
  const bool isEvent = War::on(next) || std::ranges::count(EventMap::inOrder(), next, &EventMap::map);
  const bool wouldBeIdle = state.fight.isOver || isWon(session, state.map) || (state.map == mainTown && isEvent);
  whereabouts.back = wouldBeIdle ? whereabouts.field : here;
  forgetDigging(session, next);
}
void World::enterField() { enterMap(fieldForLevel(session.character.level, turnsOf(session, OfPlayer))->mapid); }
void World::leave() {
  if (!isActivityMap(whereabouts.map) || state.hasGoneOn) return;  // hasGoneOn: the player has left by another way already
  if (!whereabouts.back.map) return enterField();
  const auto back = whereabouts.back;
  enterMap(back.map, back.cell);
}
/// Leads the player from the town back to their field, since they would stand idle in the town after an event. Players stay where they are
/// if they bring a cart through the town, take part in another event there, or have left it already.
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
/// as they may have paid for it. Otherwise the player goes to their last field if it is one of bosses, since bosses drop far more. An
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
  state.manaTold = -1;  // the client has forgotten mana, inner force and anger
  for (i64& told : state.forceTold) told = -1;
  setAttributes(session, OfPlayer, {ROLEATTRIB_ANGER}, {state.anger});
  const auto* war = War::on(whereabouts.map);
  const bool wasInFight = whereabouts.fights;  // a fight of the player's own, which ends with the connection
  const bool isWarOver = war && !isHeld(session, war->activity);
  const bool isNothingLeftToDo = wasInFight || isWarOver || isWon(session, whereabouts.map);
  if (isNothingLeftToDo && isActivityMap(whereabouts.map))
    leave();
  else
    enterMap(whereabouts.map, whereabouts.at);
  Combat(session).renewPools();
}
/// Players who come back to life in the town aren't led back to the map where they fell, and to whoever has beaten them there.
void World::revive(ReviveWhere where) {
  auto& me = state.me;
  if (!me.isDead()) return;
  me.info.hp = me.info.max_hp;
  if (where != REVIVE_TOWN) return tell(s2c::actor_revive{me.info.role_id, me.info.hp});
  if (isActivityMap(state.map)) return leave();  // out of an event or a dungeon, to where the player was before
  const i64 mapOfFall = state.map;
  const auto earlierField = whereabouts.field;
  enterMap(mainTown);  // makes the map of the fall the player's field if they hunted there
  const bool huntedThereBefore = earlierField.map == mapOfFall;
  if (whereabouts.field.map == mapOfFall) whereabouts.field = huntedThereBefore ? Whereabouts::Place() : earlierField;
}

// ---- other servers ----

void World::goToCrossServer(i64 map) {
  constexpr i64 crossServer = 9001;
  if (!getScene(map)) throw Error(text("MapData has no map %s", map));
  if (refusesTravel()) return;
  leave();  // events and dungeons don't wait for the player
  rememberWay(map);
  const bool isAtHome = !whereabouts.homeMap;
  if (isAtHome) {
    // rememberWay() has set `back` to this place or, if the player would be idle here, to their field. Without a field it is empty.
    const Whereabouts::Place here{whereabouts.map, whereabouts.at};
    const auto home = whereabouts.back.map ? whereabouts.back : here;
    whereabouts.homeMap = home.map;
    whereabouts.homeAt = home.cell;
  }
  whereabouts.map = map;
  whereabouts.at = entrance(map);
  session.server.sendToCrossServer(session, crossServer);
}
/// A journey to the cross server ends when the player comes to a land of their own server, as after a fall. Events and dungeons that the
/// player enters meanwhile belong to the journey.
void World::endJourney(i64 next) {
  const bool isOnJourney = session.crossServer && whereabouts.homeMap;
  const bool isLandAtHome = !isAcrossServers(next) && !isActivityMap(next);
  if (!isOnJourney || !isLandAtHome) return;
  session.crossServer = whereabouts.homeMap = 0;
  session.server.sendCalendar();
}
/// Earlier versions led players back to a camp of the cross server. Players who are at home find no button there that leads out.
static void forgetCamps(Whereabouts& player) {
  const auto isCamp = [](i64 map) { return isAcrossServers(map) && !isActivityMap(map) && !isBossLand(map); };
  for (auto* way : {&player.back, &player.field})
    if (isCamp(way->map)) *way = {};
  if (isCamp(player.map)) player.map = 0;
}
/// Brings players home who have lost their connection on the cross server: to where they were before the journey. Those in an event or a
/// dungeon stay in it, and go there when it ends.
void World::comeFromCrossServer() {
  const Whereabouts::Place beforeJourney{std::exchange(whereabouts.homeMap, 0), whereabouts.homeAt};
  const bool wasAway = beforeJourney.map;
  if (wasAway && isActivityMap(whereabouts.map)) {
    whereabouts.back = beforeJourney;
  } else if (wasAway) {
    whereabouts.map = beforeJourney.map;
    whereabouts.at = beforeJourney.cell;
  }
  forgetCamps(whereabouts);
}

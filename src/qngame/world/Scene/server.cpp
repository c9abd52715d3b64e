#include "localserver/world.h"

#include "core/data/config.h"
#include "localserver/belongings.h"
#include "localserver/bosses.h"
#include "localserver/car.h"
#include "localserver/casting.h"
#include "localserver/modules.h"
#include "localserver/spoils.h"
#include "localserver/useitem.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/world/MainTown.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/shared/world/leaving.h"
#include "qngame/world/AI/messages.h"
#include "qngame/world/Scene/HeadTitle.h"
#include "qngame/world/Scene/messages.h"
#include "qngame/world/Task/taskController.h"

namespace {
struct NpcTeleport {
  i64 id, mapid, posx, posy, level_req;
};
const OnEnter enter{OnEnter::World, [](Session& s) {
                      World world(s);
                      const bool isOnOwnServer = !s.crossServer;
                      if (isOnOwnServer) world.comeFromCrossServer();  // for players who have lost the connection there
                      if (world.getMap())
                        world.comeBack();
                      else if (s.character.firstMap)
                        world.enterMap(s.character.firstMap);
                      else
                        world.enterField();
                    }};
const OnDay digs{OnDay::Counts, [](Session& s) { Spoils(s).beginDay(); }};
const OnDay visitors{OnDay::Prizes, [](Session& s) { World(s).showVisitors(); }};  // runs when it is known which festivals are held
const OnTick tick{OnTick::World, [](Session& s, double delta) { World(s).tick(delta); }};

const Answer<c2s::move> move{[](Session& s, const c2s::move& m) { World(s).walk({m.pos_x, m.pos_y}); }};
const Answer<c2s::attack> attack{[](Session& s, const c2s::attack& m) { Casting(s).attack(m); }};
const Answer<c2s::use_lq_magic> artefact{[](Session& s, const c2s::use_lq_magic& m) { Casting(s).strikeByArtefact(m.target_id); }};
const Answer<c2s::pick_drop> pick{[](Session& s, const c2s::pick_drop& m) { Spoils(s).pick(m.drop_id); }};
const Answer<c2s::active_mapinteractive> gather{[](Session& s, const c2s::active_mapinteractive& m) { World(s).gather(m.interactive_id); }};
const Answer<c2s::dig_corpse> dig{[](Session& s, const c2s::dig_corpse& m) { Spoils(s).dig(m.role_id); }};
const Answer<c2s::car_move> car{[](Session& s, const c2s::car_move& m) { Car(s).move(m); }};
const Answer<c2s::reborn> revive{[](Session& s, const c2s::reborn& m) { World(s).revive(ReviveWhere(m.where)); }};

void heal(Session& s, const Item& potion, i64) {
  World world(s);
  if (world.isBeaten()) return s.refuse("倒下后无法使用");
  if (!world.isHurt()) return s.refuse("生命已满，无需使用");
  Belongings(s).remove(potion, 1);
  world.healAll();
}
const UseUnspentItem potions[] = {{60015201, 60015202, heal}, {60021049, heal}};
const UseUnspentItem wayHome{60021043, [](Session& s, const Item& scroll, i64) {
                               if (World(s).getMap() == mainTown) return s.refuse("你已在主城");
                               if (World(s).refusesTravel()) return;
                               Belongings(s).remove(scroll, 1);
                               World(s).enterMap(mainTown);
                             }};
/// Puts on a title, without using it up: players who have several may change them at will. The free numbers of this range are for new
/// titles.
const UseUnspentItem titles{60360301, 60360399, [](Session& s, const Item& title, i64) {
                              setModule(s, MODULE_TYPE_TITLE, TITLE_WORN, title.item_type);
                              s.send(s2c::server_tip{text("已佩戴%s", getItemName(title.item_type))});
                            }};

/// From a boss map, players return to the town; from an event or a dungeon, to where they came from.
const Answer<c2s::leave_map> leave{[](Session& s, const c2s::leave_map&) {
  World world(s);
  if (isBossLand(world.getMap()))
    world.enterMap(mainTown);
  else
    world.leave();
}};
const Answer<c2s::hunt_on> huntOn{[](Session& s, const c2s::hunt_on&) {
  if (World world(s); !world.refusesTravel()) world.huntOn();
}};

const Answer<c2s::npc_teleport> toField{[](Session& s, const c2s::npc_teleport& m) {
  const auto way = table<NpcTeleport>().find(m.id);
  if (way && payForWay(s, way->mapid)) World(s).enterMap(way->mapid, {way->posx, way->posy});
}};
const Answer<c2s::teleport_event> toPlace{[](Session& s, const c2s::teleport_event& m) {
  const auto place = getActivityTeleport(m.active_teleport_id);
  if (!place) return;
  const i64 map = mapOfTeleport(s, *place);
  if (!payForWay(s, map)) return;
  if (place->posx.empty() || place->posy.empty()) return World(s).enterMap(map);
  World(s).enterMap(map, {place->posx[0], place->posy[0]});
}};
/// Leads to the first monster for the task or, if the task asks for things to gather, to the map's entrance. A player who is already there
/// stays, and waits for the next monsters.
const Answer<c2s::task_teleport> toTask{[](Session& s, const c2s::task_teleport& m) {
  const i64 wanted = getTaskReqData(m.task_id).id;
  const i64 map = getMapIdByBossId(wanted);
  if (!getScene(map) || World(s).refusesTravel()) return;
  const auto places = table<BossPosition>().group(map);
  const auto place = std::ranges::find(places, wanted, &BossPosition::monsterId);
  if (place == places.end()) return World(s).enterMap(map);
  constexpr i64 near = 9;
  if (World(s).getMap() == map && cellsBetween(World(s).getCell(), {place->x, place->y}) <= near) return;
  World(s).enterMap(map, {place->x, place->y});
}};
}  // namespace

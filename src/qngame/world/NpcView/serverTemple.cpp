#include "localserver/activities.h"
#include "localserver/additions.h"
#include "localserver/belongings.h"
#include "localserver/bosses.h"
#include "localserver/goals.h"
#include "localserver/modules.h"
#include "localserver/world.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/common/Can.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/shared/world/leaving.h"
#include "qngame/world/NpcView/constData/NpcViewConst.h"
#include "qngame/world/NpcView/messages.h"

/// The Maya temple. To go down a floor, players beat its bosses and pay with the scrolls that these leave. The sixth floor has four gates;
/// one of them leads to the last floor.
namespace {
using NpcViewConst::getTempleFloor, NpcViewConst::mayaTemple, NpcViewConst::mayaFloors;
constexpr i64 mapBeforeFirst = 550;  // the maps of the floors have the next numbers
constexpr i64 gatesOn = 6, firstGate = 5560001;

const EventMap floors[] = {{mapBeforeFirst + 1, 1.1},  {mapBeforeFirst + 2, 0.9}, {mapBeforeFirst + 3, 0.7}, {mapBeforeFirst + 4, 0.6},
                           {mapBeforeFirst + 5, 0.55}, {mapBeforeFirst + 6, 0.5}, {mapBeforeFirst + 7, 0.45}};

i64 floorOf(Session& s) {  // 0: the player isn't in the temple
  const i64 map = World(s).getMap();
  return map > mapBeforeFirst && map <= mapBeforeFirst + mayaFloors ? map - mapBeforeFirst : 0;
}
i64 deepest(Session& s) { return moduleValue(s, MODULE_TYPE_MAYA_TEMPLE, MAYA_DEEPEST); }
bool isCleared(Session& s, i64 floor) {
  return std::ranges::none_of(getTempleFloor(mapBeforeFirst + floor)->bossId, [&](i64 boss) { return bossStands(s, boss); });
}
/// On a player's first visit to a floor, gives the prize that the floor above has announced. The last floor has a prize of its own.
void enterFloor(Session& s, i64 floor) {
  if (floor > deepest(s)) {
    setModule(s, MODULE_TYPE_MAYA_TEMPLE, MAYA_DEEPEST, floor);
    const auto passed = getTempleFloor(mapBeforeFirst + floor - 1);
    if (passed && floor < mayaFloors) givePrizes(s, passed->award, passed->amount);
    if (floor == 1) countGoal(s, TempleVisits);
  }
  World(s).enterMap(mapBeforeFirst + floor);
}

Can goDown(Session& s) {
  if (!isHeld(s, mayaTemple)) return "活动未开启";
  const i64 here = floorOf(s);
  if (here >= gatesOn) return "请寻找通往下层的大门";
  if (here && !isCleared(s, here)) return "击杀完当层所有boss开启";
  const bool mustPay = here && deepest(s) <= here;  // only once on each floor
  if (mustPay && !Belongings(s).take(NpcViewConst::templeScroll, getTempleFloor(mapBeforeFirst + here)->req_num))
    return NpcViewConst::templeScroll;
  enterFloor(s, here + 1);
  return {};
}
const Answer<c2s::join_maya_temple> deeper{[](Session& s, const c2s::join_maya_temple&) { s.refuseUnless(goDown(s)); }};
/// Gives the prize for the last floor. The first player to arrive gets the most: that is always this player, since nobody else of this
/// server comes here.
void payForLastFloor(Session& s) {
  constexpr i64 chest = 60060003, ofTheFirst = 10;
  setModule(s, MODULE_TYPE_MAYA_TEMPLE, MAYA_PRIZE_TAKEN, 1);
  Belongings(s).give(chest, ofTheFirst);
}
bool isPaid(Session& s) { return moduleValue(s, MODULE_TYPE_MAYA_TEMPLE, MAYA_PRIZE_TAKEN); }
const Answer<c2s::take_maya_temple_prize> prize{[](Session& s, const c2s::take_maya_temple_prize&) {
  if (floorOf(s) != mayaFloors) return s.refuse("请先到达神殿最后一层");
  if (isPaid(s)) return s.refuse("奖励已领取");
  payForLastFloor(s);
  if (isCleared(s, mayaFloors)) s.send(s2c::server_tip{"神殿已通关，可随时退出"});
}};

/// Places the gates, one at the place of each of the floor's bosses. Another gate leads down each day.
const Gathering gates{[](Session&, i64 map) {
                        std::vector<Gathering::Thing> all;
                        if (map == mapBeforeFirst + gatesOn)
                          for (auto& post : table<BossPosition>().group(map))
                            all.push_back({firstGate + std::ssize(all), "神殿石门", MapCell{post.x, post.y}});
                        return all;
                      },
                      [](Session& s, i64 thing) {
                        const i64 gate = thing - firstGate, all = std::ssize(getTempleFloor(mapBeforeFirst + gatesOn)->bossId);
                        if (gate < 0 || gate >= all) return;
                        if (!isCleared(s, gatesOn)) return s.refuse("击杀完当层所有boss开启");
                        if (gate != s.server.calendar.openDay % all) return s.refuse("这扇门后没有路");
                        enterFloor(s, mayaFloors);
                      }};

const OnKill fallen{[](Session& s, i64 monster) {
  constexpr i64 longerThanTheEvent = 3600;
  const auto floor = getTempleFloor(getMapIdByBossId(monster));
  if (!floor || !std::ranges::count(floor->bossId, monster)) return;
  keepBossAway(s, monster, longerThanTheEvent);
  const i64 bosses = std::ssize(floor->bossId);
  if (floorOf(s) == gatesOn && isCleared(s, gatesOn)) s.send(s2c::server_tip{"本层已清空，四扇石门中有一扇通往神殿深处"});
  const i64 scrolls = (floor->req_num + bosses - 1) / bosses;  // all bosses of the floor together leave enough for the way down
  if (floor->req_num) Belongings(s).give(NpcViewConst::templeScroll, scrolls);
}};
void showBosses(Session& s) {
  const auto floor = getTempleFloor(World(s).getMap());
  if (!floor) return;
  const i64 left = std::ranges::count_if(floor->bossId, [&](i64 boss) { return bossStands(s, boss); });
  std::string words = text("BOSS %s/%s", left, floor->bossId.size());
  if (!left && floorOf(s) == gatesOn) words = "寻找石门";
  if (!left && floorOf(s) == mayaFloors) words = "神殿已通关";
  World(s).showFight({words, i64(endOf(s, mayaTemple))});
}
/// When the event ends during which the player visited the temple; 0: no visit.
struct TempleVisit {
  double ends = 0;
};
const Kept<TempleVisit> templeVisit{"TempleVisit"};
/// Closes the temple when the event ends. Players who have reached the last floor without taking the prize get it then. At the next event
/// all begin again, including players who were away in between.
const OnTick over{OnTick::Features, [](Session& s) {
                    if (!deepest(s)) return;
                    auto& visitedEnd = s.character.part<TempleVisit>().ends;
                    const double ends = endOf(s, mayaTemple);
                    if (ends && (!visitedEnd || visitedEnd == ends)) {  // the event that the player visits goes on
                      visitedEnd = ends;
                      // the player has taken the last prize and left
                      if (isPaid(s) && isCleared(s, mayaFloors) && !floorOf(s)) endEarly(s, mayaTemple);
                      return showBosses(s);
                    }
                    visitedEnd = 0;
                    if (deepest(s) == mayaFloors && !isPaid(s)) payForLastFloor(s);
                    for (i64 key : {MAYA_PRIZE_TAKEN, MAYA_DEEPEST}) setModule(s, MODULE_TYPE_MAYA_TEMPLE, key, 0);
                    for (i64 floor = 1; floor <= mayaFloors; ++floor)
                      for (i64 boss : getTempleFloor(mapBeforeFirst + floor)->bossId) keepBossAway(s, boss, 0);
                    if (floorOf(s)) World(s).leave();
                  }};
}  // namespace

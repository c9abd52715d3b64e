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

/// The Maya temple. To go down a floor, players beat its bosses and pay with the scrolls that these drop. The sixth floor has four gates;
/// one of them leads to the last floor.
namespace {
using NpcViewConst::getTempleFloor, NpcViewConst::mayaTemple, NpcViewConst::mayaFloors;
constexpr i64 mapBeforeFirst = 550;  // the maps of the floors have the next numbers
constexpr i64 floorWithGates = 6, firstGate = 5560001;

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
    if (passed && floor < mayaFloors) giveAwards(s, passed->award, passed->amount);
    if (floor == 1) countGoal(s, TempleVisits);
  }
  World(s).enterMap(mapBeforeFirst + floor);
}

Can goDown(Session& s) {
  if (!isHeld(s, mayaTemple)) return "活动未开启";
  const i64 here = floorOf(s);
  if (here >= floorWithGates) return "请寻找通往下层的大门";
  if (here && !isCleared(s, here)) return "击杀完当层所有boss开启";
  const bool wasBelow = deepest(s) > here;
  if (here && !wasBelow) {  // players pay only for their first way down from a floor
    const i64 price = getTempleFloor(mapBeforeFirst + here)->req_num;
    const bool isPaid = Belongings(s).take(NpcViewConst::templeScroll, price);
    if (!isPaid) return NpcViewConst::templeScroll;
  }
  enterFloor(s, here + 1);
  return {};
}
const Answer<c2s::join_maya_temple> deeper{[](Session& s, const c2s::join_maya_temple&) { s.refuseUnless(goDown(s)); }};
/// Gives the prize for the last floor. The first player to arrive gets the most: that is always this player, since nobody else of this
/// server comes here.
void givePrizeOfLastFloor(Session& s) {
  constexpr i64 chest = 60060003, ofTheFirst = 10;
  setModule(s, MODULE_TYPE_MAYA_TEMPLE, MAYA_PRIZE_TAKEN, 1);
  Belongings(s).give(chest, ofTheFirst);
}
bool hasPrizeOfLastFloor(Session& s) { return moduleValue(s, MODULE_TYPE_MAYA_TEMPLE, MAYA_PRIZE_TAKEN); }
const Answer<c2s::take_maya_temple_prize> prize{[](Session& s, const c2s::take_maya_temple_prize&) {
  if (floorOf(s) != mayaFloors) return s.refuse("请先到达神殿最后一层");
  if (hasPrizeOfLastFloor(s)) return s.refuse("奖励已领取");
  givePrizeOfLastFloor(s);
  if (isCleared(s, mayaFloors)) s.send(s2c::server_tip{"神殿已通关，可随时退出"});
}};

/// The gates of the floor that has them: one stands where each of the floor's bosses comes.
std::vector<Gathering::Thing> gatesOn(Session&, i64 map) {
  std::vector<Gathering::Thing> placed;
  if (map != mapBeforeFirst + floorWithGates) return placed;
  for (auto& post : table<BossPosition>().group(map))
    placed.push_back({firstGate + std::ssize(placed), "神殿石门", MapCell{post.x, post.y}});
  return placed;
}
/// One of the gates leads to the last floor. Each day, it is another one.
void goThroughGate(Session& s, i64 thing) {
  const i64 gateCount = std::ssize(getTempleFloor(mapBeforeFirst + floorWithGates)->bossId);  // each boss of the floor has a gate
  const i64 gate = thing - firstGate;
  if (gate < 0 || gate >= gateCount) return;
  if (!isCleared(s, floorWithGates)) return s.refuse("击杀完当层所有boss开启");
  const i64 gateOfTheDay = s.server.calendar.openDay % gateCount;
  if (gate != gateOfTheDay) return s.refuse("这扇门后没有路");
  enterFloor(s, mayaFloors);
}
const Gathering gates{gatesOn, goThroughGate};

/// A boss of the temple doesn't come back during the event, and drops its share of the scrolls for the way down.
const OnKill fallen{[](Session& s, i64 monster) {
  const auto floor = getTempleFloor(getMapIdByBossId(monster));
  const bool isBossOfTemple = floor && std::ranges::count(floor->bossId, monster);
  if (!isBossOfTemple) return;
  constexpr i64 longerThanTheEvent = 3600;
  keepBossAway(s, monster, longerThanTheEvent);
  if (floorOf(s) == floorWithGates && isCleared(s, floorWithGates)) s.send(s2c::server_tip{"本层已清空，四扇石门中有一扇通往神殿深处"});
  const i64 price = floor->req_num;
  const i64 bosses = std::ssize(floor->bossId);
  const i64 shareRoundedUp = (price + bosses - 1) / bosses;
  if (price) Belongings(s).give(NpcViewConst::templeScroll, shareRoundedUp);
}};
/// What is left to do on the player's floor, as the display of the fight says it.
std::string taskOn(Session& s, const FuBenMYSDMap& floor) {
  const i64 here = floorOf(s);
  const i64 left = std::ranges::count_if(floor.bossId, [&](i64 boss) { return bossStands(s, boss); });
  if (!left && here == floorWithGates) return "寻找石门";  // find the gate that leads down
  if (!left && here == mayaFloors) return "神殿已通关";    // the whole temple is cleared
  return text("BOSS %s/%s", left, floor.bossId.size());
}
bool hasFinished(Session& s) { return hasPrizeOfLastFloor(s) && isCleared(s, mayaFloors); }
void showTask(Session& s) {
  if (const auto floor = getTempleFloor(World(s).getMap()))
    World(s).showFight({.words = taskOn(s, *floor), .until = i64(endOf(s, mayaTemple)), .isOver = hasFinished(s)});
}
/// Ends a visit when its event is over. Players who have reached the last floor without taking the prize get it now. At the next event, all
/// begin again.
void endVisit(Session& s) {
  if (deepest(s) == mayaFloors && !hasPrizeOfLastFloor(s)) givePrizeOfLastFloor(s);
  for (i64 key : {MAYA_PRIZE_TAKEN, MAYA_DEEPEST}) setModule(s, MODULE_TYPE_MAYA_TEMPLE, key, 0);
  constexpr i64 noTime = 0;  // all bosses stand again
  for (i64 floor = 1; floor <= mayaFloors; ++floor)
    for (i64 boss : getTempleFloor(mapBeforeFirst + floor)->bossId) keepBossAway(s, boss, noTime);
  if (floorOf(s)) World(s).leave();
}
struct TempleVisit {
  double ends = 0;  // when the event ends during which the player visited the temple; 0: no visit
};
const Kept<TempleVisit> templeVisit{"TempleVisit"};
const OnTick visits{OnTick::Features, [](Session& s) {
                      const bool hasVisited = deepest(s) > 0;
                      if (!hasVisited) return;
                      auto& visit = s.character.part<TempleVisit>();
                      if (isVisitOver(s, mayaTemple, visit.ends)) {
                        visit = {};
                        return endVisit(s);
                      }
                      if (hasFinished(s) && !floorOf(s)) endEarly(s, mayaTemple);
                      showTask(s);
                    }};
}  // namespace

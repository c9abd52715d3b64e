#include "localserver/activities.h"
#include "localserver/additions.h"
#include "localserver/belongings.h"
#include "localserver/bosses.h"
#include "localserver/population.h"
#include "localserver/serverplayer.h"
#include "localserver/world.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/shared/world/leaving.h"
#include "qngame/world/NpcView/constData/NpcViewConst.h"
#include "qngame/world/NpcView/messages.h"

/// The abyss maze. Each floor but the last has a boss. When it has fallen, four portals appear, one of which leads down.
namespace {
using NpcViewConst::abyssMaze, NpcViewConst::floorOfMaze;
constexpr i64 firstPortal = 6560001;

const EventMap maps[] = {{656, 1.1}, {657, 1.0}, {658, 0.9}, {659, 0.8}, {660, 0.7}, {661, 0.65}, {662, 0.6}, {663, 0.55}, {664, 0.5}};
const OwnMap lastMap{665};  // the player is the first to arrive there

/// A player's visit, which lasts as long as the event.
struct Maze {
  double ends = 0;
  i64 deepest = 0;  // the deepest floor that the player has reached; 0: no visit
  i64 tried = 0;    // a bit for each wrong portal of that floor that the player has tried
};
const Kept<Maze> maze{"Maze"};

auto floors() { return table<FuBenSYMGMap>().all(); }
i64 lastFloor() { return std::ssize(floors()); }
i64 bossOf(i64 floor) { return nth(floors(), floor).mapid * 10000 + 200; }
bool isCleared(Session& s, i64 floor) { return floor == lastFloor() || !bossStands(s, bossOf(floor)); }

/// The first player on the last floor gets the most. That is always this player, since nobody else of this server comes here.
void givePrizeOfFloor(Session& s, i64 floor) {
  constexpr i64 dust = 60042001, ofTheFirst = 10;
  const auto& row = nth(floors(), floor);
  giveAwards(s, row.award, row.amount);
  if (floor == lastFloor()) Belongings(s).give(dust, ofTheFirst);
}
void enterFloor(Session& s, i64 floor) {
  auto& visit = s.character.part<Maze>();
  if (floor > visit.deepest) {
    visit.deepest = floor;
    visit.tried = 0;
    givePrizeOfFloor(s, floor);
  }
  World(s).enterMap(nth(floors(), floor).mapid);
}
/// Players who have left the maze, or were beaten there, go on where they had come to.
const Answer<c2s::join_abyss_maze> join{[](Session& s, const c2s::join_abyss_maze&) {
  if (!isHeld(s, abyssMaze)) return s.refuse("活动未开启");
  if (!check_level(NpcViewConst::firstTurn, ServerPlayer(s).character(OfPlayer))) return s.refuse("等级不足");
  if (World(s).refusesTravel()) return;
  enterFloor(s, std::max<i64>(1, s.character.part<Maze>().deepest));
}};

std::vector<Gathering::Thing> portalsOn(Session& s, i64 map) {
  const i64 floor = floorOfMaze(map);
  std::vector<Gathering::Thing> portals;
  if (!floor || !isCleared(s, floor)) return portals;
  const auto& places = nth(floors(), floor).entrances;
  for (size_t n = 0; n < places.size() / 2; ++n)
    if (!(s.character.part<Maze>().tried >> n & 1))
      portals.push_back({firstPortal + i64(n), "传送门", MapCell{places[2 * n], places[2 * n + 1]}});
  return portals;
}
/// Which portal leads down differs from floor to floor, and from day to day.
i64 rightPortal(Session& s, i64 floor) {
  const i64 portals = std::ssize(nth(floors(), floor).entrances) / 2;
  return hashOf(text("%s %s", ServerPlayer(s).today(), floor)) % portals;
}
void goThrough(Session& s, i64 thing) {
  const i64 floor = floorOfMaze(World(s).getMap());
  const i64 portal = thing - firstPortal;
  if (!floor || floor == lastFloor()) return;
  if (portal == rightPortal(s, floor)) return enterFloor(s, floor + 1);
  s.character.part<Maze>().tried |= i64(1) << portal;
  s.refuse("此门不通");
}
const Gathering portals{portalsOn, goThrough};

/// The portals come a moment after the boss has fallen: nobody may come to the map while the blow is still being dealt.
struct PortalsDue {
  bool now = false;
};
const OnKill fallen{[](Session& s, i64 monster) {
  const i64 floor = floorOfMaze(getMapIdByBossId(monster));
  if (!floor || floor == lastFloor() || monster != bossOf(floor)) return;
  constexpr i64 longerThanTheEvent = 3600;
  keepBossAway(s, monster, longerThanTheEvent);
  s.character.temporary<PortalsDue>().now = true;
  s.send(s2c::server_tip{"四座传送门已出现，只有一座通往下层"});
}};

void showTask(Session& s, i64 floor) {
  const bool isThrough = floor == lastFloor();
  const std::string_view task = isThrough ? "迷宫已通关" : isCleared(s, floor) ? "寻找传送门" : "BOSS 1/1";
  World(s).showFight({.words = std::string(task), .until = i64(endOf(s, abyssMaze)), .isOver = isThrough});
}
/// At the next event, the player begins on the first floor again.
void endVisit(Session& s) {
  s.character.part<Maze>() = {};
  constexpr i64 noTime = 0;  // all bosses stand again
  for (i64 floor = 1; floor < lastFloor(); ++floor) keepBossAway(s, bossOf(floor), noTime);
  if (floorOfMaze(World(s).getMap())) World(s).leave();
}
const OnTick visits{OnTick::Features, [](Session& s) {
                      auto& visit = s.character.part<Maze>();
                      if (!visit.deepest) return;
                      if (isVisitOver(s, abyssMaze, visit.ends)) return endVisit(s);
                      if (std::exchange(s.character.temporary<PortalsDue>().now, false)) Population(s).addThingsToGather();
                      if (const i64 floor = floorOfMaze(World(s).getMap()))
                        showTask(s, floor);
                      else if (visit.deepest == lastFloor())
                        endEarly(s, abyssMaze);  // the player isn't invited to this event any more
                    }};
}  // namespace

#include "qngame/dungeons/PracticeRoom/server.h"

#include "core/ui/format.h"
#include "localserver/goals.h"
#include "localserver/growth.h"
#include "localserver/modules.h"
#include "localserver/serverplayer.h"
#include "localserver/turns.h"
#include "localserver/world.h"
#include "qngame/dungeons/PracticeRoom/PracticeRoomController.h"
#include "qngame/dungeons/PracticeRoom/constData/PracticeRoomConst.h"
#include "qngame/shared/world/leaving.h"

namespace {
using namespace PracticeRoomConst;

/// A player's stay on a drill ground. Each second, a point becomes experience.
struct Stay {
  i64 map = 0;  // 0: the player isn't on a drill ground
  double seconds = 0;
  s2c::drill_gorund_consume spent{};
};
const Kept<Stay> stay{"PracticeRoom", "PracticeRoom/server.cpp Stay"};
i64 points(Session& s) { return moduleValue(s, MODULE_TYPE_VALUE_TYPE, VALUE_DRILL_POINTS); }
void addPoints(Session& s, i64 n) { setModule(s, MODULE_TYPE_VALUE_TYPE, VALUE_DRILL_POINTS, points(s) + n); }
/// How many of `n` new points the player has room for. Only gifts may go beyond the limit.
i64 roomFor(Session& s, i64 n) { return within(Max_JingLi - points(s), 0, n); }

const KeptNumbers known[] = {{MODULE_TYPE_VALUE_TYPE}, {MODULE_TYPE_DAILY_VIM}};
const OnDay newDay{OnDay::Counts, [](Session& s) {
                     setModule(s, MODULE_TYPE_DAILY_VIM, DAILY_VIM_TAKEN, 0);
                     addPoints(s, roomFor(s, dailyPoints));
                   }};

void spendPoint(Session& s, Stay& stay) {
  const i64 exp = drillExperience(s, stay.map, 1);
  addPoints(s, -1);
  countGoal(s, trainingSpent);
  gainExperience(s, exp);
  ++stay.spent.spend_value;
  stay.spent.total_add_exp += exp;
}
void endStay(Session& s, Stay& stay) {
  const Stay ended = stay;
  stay = {};
  const bool isStillThere = World(s).getMap() == ended.map;
  if (isStillThere) World(s).leave();
  auto result = ended.spent;
  result.spend_time = i64(ended.seconds);
  if (result.spend_value) s.send(result);  // players who only passed through see no result
}
/// The stay ends when the player has used up all points, or has left the ground.
const OnTick drill{OnTick::Features, [](Session& s, double delta) {
                     auto& stay = s.character.part<Stay>();
                     if (!stay.map) return;
                     const i64 wholeSeconds = i64(stay.seconds);
                     stay.seconds += delta;
                     const bool isNextSecond = i64(stay.seconds) > wholeSeconds;
                     const bool hasLeft = World(s).getMap() != stay.map;
                     if (hasLeft) return endStay(s, stay);
                     if (points(s) && isNextSecond) spendPoint(s, stay);
                     World(s).showFight({text("练功点 %s　经验 +%s", points(s), getFormatNum(stay.spent.total_add_exp))});
                     if (!points(s)) endStay(s, stay);
                   }};

const Answer<c2s::enter_drill_fround> enter{[](Session& s, const c2s::enter_drill_fround& m) {
  i64 pointsBrought = 0;  // only players who come from the event PracticePoints bring some
  s.refuseUnless(enterDrillGround(s, m.map_id, pointsBrought));
}};
const Answer<c2s::take_daily_vim> gift{[](Session& s, const c2s::take_daily_vim&) {
  const bool isTaken = moduleValue(s, MODULE_TYPE_DAILY_VIM, DAILY_VIM_TAKEN);
  const bool isOpen = turnsOf(s, OfPlayer) >= MRJL_OPEN_LEVEL;  // before that, the page has no button for the gift
  if (isTaken || !isOpen) return s.refuse("今日已领取");
  if (points(s) >= Max_JingLi) return s.refuse("练功点已达上限");
  setModule(s, MODULE_TYPE_DAILY_VIM, DAILY_VIM_TAKEN, 1);
  addPoints(s, AWARD_NUM);
}};
}  // namespace

i64 drillExperience(Session& s, i64 map, i64 points) {
  const i64 base = PracticeRoomController::getLgfConfByMap(map).base_exp;
  const i64 expUnit = s.character.level * 100;  // as AWARD_COUNT() returns it on the client
  return points * PracticeRoomController::getAwardExp(base, turnsOf(s, OfPlayer), expUnit);
}
i64 bestDrillGround(Session& s, i64 map) {
  const ServerPlayer player(s);
  const DrillGroundData* best = &PracticeRoomController::getLgfConfByMap(map);
  for (const auto& ground : table<DrillGroundData>().all())
    if (ground.id > best->id && ground.admits(player)) best = &ground;
  return best->map_id;
}
Can enterDrillGround(Session& s, i64 map, i64& pointsBrought) {
  const auto& ground = PracticeRoomController::getLgfConfByMap(map);
  if (const Can can = ground.canEnter(ServerPlayer(s), pointsBrought); !can) return can;
  const i64 added = roomFor(s, pointsBrought);
  addPoints(s, added);
  pointsBrought -= added;
  World(s).enterMap(ground.map_id);
  countGoal(s, DrillGroundStays);
  s.character.part<Stay>() = {.map = ground.map_id};
  return {};
}

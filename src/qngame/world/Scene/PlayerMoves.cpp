#include <ranges>

#include "core/account/connection.h"
#include "core/data/config.h"
#include "core/path/findpath.h"
#include "core/path/math.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/character/SkillData.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/world/Scene/DropController.h"
#include "qngame/world/Scene/MapUtil.h"
#include "qngame/world/Scene/SceneController.h"
#include "qngame/world/Scene/TargetController.h"
#include "qngame/world/Scene/orders.h"
#include "qngame/world/Skill/SkillConsts.h"
#include "qngame/world/Skill/SkillController.h"

/// How the player's own character walks, fights and travels. It moves at once; the server receives each step, and objects if it isn't
/// allowed.
namespace {
constexpr double stepTime = 0.25, jumpTime = 0.5, blowTime = 0.5;  // seconds
constexpr double teleportTime = 5, answerTime = 1;  // seconds in which the player stands still, unless the server answers sooner
constexpr i64 speakingDistance = 3;                 // cells

struct NpcTeleport {
  i64 id, mapid;
};

/// The points of a path, and between them those at which it was checked for walls. A jump has none in between.
std::vector<MapPoint> pointsAlong(const Path& path) {
  constexpr double apart = BattleConsts::ROLE_CHECK_STEP_LENGTH;
  std::vector<MapPoint> points;
  for (size_t i = 0; i < path.size(); ++i) {
    const auto to = path[i].point;
    if (i && !path[i].isJump) {
      const auto from = path[i - 1].point;
      const double length = Math::distance(from, to);
      for (double way = apart; way < length; way += apart) points.push_back(Math::getDistantPoint2(from, to, way));
    }
    points.push_back(to);
  }
  return points;
}
/// The cells on a path, with the next one last. A jump is a single step.
std::vector<MapCell> cellsOf(i64 map, const Path& path) {
  std::vector<MapCell> cells;
  for (const MapPoint point : pointsAlong(path)) {
    const auto cell = MapUtil::getGridByPixel(map, point);
    const bool cutsCorner = cells.size() > 1 && cellsBetween(cells[cells.size() - 2], cell) == 1;
    if (cutsCorner)
      cells.back() = cell;
    else if (cells.empty() || cells.back() != cell)
      cells.push_back(cell);
  }
  std::ranges::reverse(cells);
  if (!cells.empty()) cells.pop_back();  // removes the cell where the player stands
  return cells;
}
double pixelsBetween(i64 map, MapCell a, MapCell b) {
  return Math::distance(MapUtil::getPixelByGrid(map, a), MapUtil::getPixelByGrid(map, b));
}
/// How many seconds the player takes for a pixel. This is the average of all steps on the path, so that the player walks evenly. Jumps
/// don't count, since each takes jumpTime. path: as cellsOf() returns it, with the next cell last.
double paceOf(i64 map, MapCell from, std::span<const MapCell> path) {
  constexpr double diagonalStepTime = 2 * stepTime;
  double seconds = 0, pixels = 0;
  for (const MapCell to : std::views::reverse(path)) {
    const bool isStep = cellsBetween(from, to) == 1;
    const bool isDiagonal = from.x != to.x && from.y != to.y;
    if (isStep) {
      seconds += isDiagonal ? diagonalStepTime : stepTime;
      pixels += pixelsBetween(map, from, to);
    }
    from = to;
  }
  return pixels > 0 ? seconds / pixels : 0;
}
constexpr int sides = DIRECTION_NIL;
constexpr int clockwise = 1, anticlockwise = sides - 1;  // from one side to the next, modulo `sides`
/// The cells around a figure, from one side to another; nothing if the way isn't free. rotation: `clockwise` or `anticlockwise`.
std::optional<std::vector<MapCell>> freeWay(int rotation, MapCell who, Direction from, Direction to, auto isFree) {
  std::vector<MapCell> way;
  for (int side = (from + rotation) % sides; side != to; side = (side + rotation) % sides) {
    const MapCell at = cellBeside(who, Direction(side));
    if (!isFree(at)) return {};
    if (side % 2 == 0) way.push_back(at);  // the way cuts the corners, so it needs only every second side
  }
  return way;
}
/// The shorter way around a figure if it is free, otherwise the other one. Of two equally short ways, the one in front of the figure is
/// tried first.
std::vector<MapCell> wayAround(MapCell who, Direction from, Direction to, auto isFree) {
  const int sidesClockwise = (to - from + sides) % sides;
  const int sidesAnticlockwise = sides - sidesClockwise;
  bool isClockwiseBetter = sidesClockwise < sidesAnticlockwise;
  const bool isFromTheRight = from > DIRECTION_UP;  // directions are numbered clockwise, from the one that leads down
  if (sidesClockwise == sidesAnticlockwise) isClockwiseBetter = isFromTheRight;  // clockwise then leads in front of the figure
  const int better = isClockwiseBetter ? clockwise : anticlockwise;
  const int other = isClockwiseBetter ? anticlockwise : clockwise;
  for (const int rotation : {better, other})
    if (const auto way = freeWay(rotation, who, from, to, isFree)) return *way;
  return {};
}
}  // namespace

MapPoint SceneController::getMainPlayerPosition() const {
  const auto me = getMainPlayerVo();
  return me ? me->getPosition() : MapPoint{};
}
MapPoint SceneController::getMainPlayerSeverPosition() const {
  const auto me = getMainPlayerVo();
  return me ? MapUtil::getPixelByGrid(mapId, me->getGridPos()) : MapPoint{};
}
bool SceneController::getMainPlayerIsMoving() const {
  const auto me = byId.find(the<MainPlayData>().playerId);
  return me != byId.end() && me->second->state == States::Move;
}
i64 SceneController::getMainPlayerTargetId() const {
  const auto me = byId.find(the<MainPlayData>().playerId);
  return me == byId.end() ? 0 : me->second->target;
}
void SceneController::setMainPlayerTargetId(i64 id) {
  if (auto* me = getMainPlayerSo()) me->setTargetID(id);
}
bool SceneController::canNotMove() const {
  const auto me = getMainPlayerVo();
  return !me || me->isDie() || me->HavaStatuBit(STATUS_STUN) || me->HavaStatuBit(STATUS_FREEZE) || travelsUntil > gameTime();
}

// ---- walking ----

void SceneController::mainPlayerMoveTo(i64 map, MapPoint to, WhenDone whenDone, i64 stopCells) {
  const i64 there = map ? map : mapId;
  if (there) beginWalk({.map = there, .to = MapUtil::getGridByPixel(there, to), .stopCells = stopCells, .whenDone = std::move(whenDone)});
}
void SceneController::mainPlayerMoveToByGrid(i64 map, MapCell to, WhenDone whenDone) {
  if (const i64 there = map ? map : mapId) beginWalk({.map = there, .to = to, .whenDone = std::move(whenDone)});
}
void SceneController::playerGotoMonster(i64 map, i64 config, MapPoint at, WhenDone whenDone, i64 stopCells) {
  const i64 there = map ? map : mapId;
  if (!there) return;
  const MapCell to = MapUtil::getGridByPixel(there, at);
  beginWalk({.map = there, .to = to, .stopCells = stopCells, .monster = config, .whenDone = std::move(whenDone)});
}
/// Goes to the left or the right side of somebody or something, whichever is nearer, so that neither hides the other.
void SceneController::mainPlayerGoBeside(i64 map, MapCell whom, WhenDone whenDone, i64 apart) {
  const auto me = getMainPlayerVo();
  const bool isHere = me && map == mapId;
  const bool isClose = isHere && cellsBetween(me->getGridPos(), whom) <= apart;
  const auto walkTo = [&](MapCell to, i64 stopCells) {
    beginWalk({.map = map, .to = to, .stopCells = stopCells, .whenDone = std::move(whenDone)});
  };
  if (isClose) return walkTo(whom, apart);  // this walk ends at once, without a step
  const i64 nearer = isHere && me->getGridPos().x < whom.x ? -apart : apart;
  for (const i64 side : {nearer, -nearer})
    if (const MapCell at{whom.x + side, whom.y}; MapUtil::getMapConfigData(map).isTileCanWalk(at.x, at.y)) return walkTo(at, 0);
  walkTo(whom, apart);  // both sides are blocked, so any place around will do
}
void SceneController::playerGotoNpc(i64 map, i64 npcId, MapPoint at) {
  const i64 there = map ? map : mapId;
  if (!there) return;
  const auto cell = MapUtil::getGridByPixel(there, at);
  const auto speak = [this, npcId, cell](bool) {
    const auto me = getMainPlayerVo();
    if (me && cellsBetween(me->getGridPos(), cell) <= speakingDistance) dispatch(Event::NPCClicked{npcId});
  };
  mainPlayerGoBeside(there, cell, speak);
}
void SceneController::orderTo(i64 map, MapCell to, WhenDone whenDone, i64 stopCells) {
  dispatch(Event::PlayerLeads{});
  const i64 there = map ? map : mapId;
  if (there) beginWalk({.map = there, .to = to, .stopCells = stopCells, .whenDone = std::move(whenDone)});
}
void SceneController::orderToFight(i64 map, MapCell to, i64 stopCells) {
  orderTo(map, to, [](bool) { ask(Ask::setAIState{AI_STATA_KILLLMONSTER}); }, stopCells);
}
void SceneController::beginWalk(Walk next) {
  const bool isSameWalk =
      walk && walk->map == next.map && walk->to == next.to && walk->stopCells == next.stopCells && walk->monster == next.monster;
  if (isSameWalk) {
    walk->whenDone = std::move(next.whenDone);
    return;
  }
  endWalk();
  walk = std::move(next);
  if (walk->map != mapId) travel(walk->map);  // on this map, nextStep() takes the steps
}
void SceneController::endWalk() {
  const bool wasWalking = std::exchange(walk, {}).has_value();
  if (wasWalking) dispatch(Event::MainWalkEnded{});
}
void SceneController::clearMove() {
  commands.clear();
  link.clear();
  endWalk();
}
/// Interrupts the walk but keeps its goal, unless that is on another map. A player who rises on the spot, or who heals or blinks on the
/// way, continues afterwards.
void SceneController::pauseWalk() {
  if (walk && walk->map != mapId) endWalk();
  if (walk) walk->begun = false;
}
void SceneController::addMainCommandFunc(std::function<void()> fn) { commands.push_back(std::move(fn)); }
bool SceneController::runCommand() {
  if (commands.empty()) return false;
  const auto fn = std::move(commands.front());
  commands.pop_front();
  protect("command", fn);
  return true;
}

void SceneController::update(double delta) {
  if (!mapId || halted) return;
  if (entering && getMainPlayerVo()) finishEntry();  // the player's id may come after their actor_info
  const i64 me = the<MainPlayData>().playerId;
  for (auto& a : actors)
    if (a->advance(delta) && a->getId() != me) a->act(States::Idle, 0);
  if (auto* player = getMainPlayerSo()) {
    turnMonstersTo(*player);
    const bool busy = (player->state == States::Move || player->state == States::Attack) && player->stateLeft > 1e-9;
    if (!busy && player->state != States::Dead) nextStep(*player);  // comes last, since the end of a walk may change who is on the map
  }
  dispatch(Event::SceneFrame{delta});
}
/// Turns monsters beside the player towards the player, between blows and while these monsters come closer. Otherwise long monsters would
/// lie across the player.
void SceneController::turnMonstersTo(const ActorSo& player) {
  const MapCell at = player.getGridPos();
  for (auto& a : actors) {
    const bool isFree = a->state == States::Idle || a->state == States::Move;
    if (a->isMonster() && isFree && cellsBetween(a->getGridPos(), at) <= blowsReach(a->getType())) a->face(at);
  }
}
/// How many seconds the player takes for a step or a jump. pace: the seconds for each pixel of a step.
static double timeOfStep(i64 map, MapCell from, MapCell to, double pace) {
  const double quicker = 1 + the<MainPlayData>().attributes[Attr::move_speed] / 10000;  // a factor; 1 for most players
  const bool jumps = cellsBetween(from, to) > 1;
  return (jumps ? jumpTime : pixelsBetween(map, from, to) * pace) / quicker;
}
/// Runs the next command, takes the next step, or ends the walk. Called in each frame in which the player neither steps nor strikes.
void SceneController::nextStep(ActorSo& me) {
  if (!commands.empty()) {
    me.act(States::Idle, 0);
    runCommand();
    return;
  }
  // without a connection, a step would be undone later, and what the player sends on arrival would be lost
  const bool isOffline = the<Connection>().isLost();
  if (!walk || walk->map != mapId || canNotMove() || isOffline) return me.act(States::Idle, 0);

  updatePath(*walk);
  const auto isNear = [&](MapCell at) { return cellsBetween(me.getGridPos(), at) <= walk->stopCells; };
  const auto enemy = getActorVo(walk->approacher);
  if (enemy && isNear(enemy->getGridPos())) walk->to = enemy->getGridPos();  // the enemy has come to meet the player: the walk ends here
  if (walk->path.empty() || isNear(walk->to)) return finishWalk(me);

  passTownsman(me.getGridPos(), walk->path);
  const auto next = walk->path.back();
  walk->path.pop_back();
  walk->onSpot = false;
  const double sinceLastStep = std::max(0.0, -me.stateLeft);
  me.stepTo(next, timeOfStep(mapId, me.getGridPos(), next, walk->pace));
  me.advance(sinceLastStep);  // so that the step begins right at the end of the last one, not only in this frame
  send<c2s::move>(next.x, next.y);
  dispatch(Event::MainPlayerMove{});
}
/// Finds the way when the walk begins, and again when the monster at its end has moved.
void SceneController::updatePath(Walk& w) {
  const auto monster = w.monster ? getMonsterByConfigId(w.monster) : Found<ActorVo>();
  const bool moved = monster && monster->getGridPos() != w.to;
  if (w.begun && !moved) return;
  if (moved) w.to = monster->getGridPos();
  w.begun = true;
  auto& ways = the<FindPath>();
  const auto to = MapUtil::getPixelByGrid(mapId, w.to);
  w.path = cellsOf(mapId, ways.areaFindPath(getMainPlayerSeverPosition(), ways.findNearestVilidPoint(to).value_or(to)).path);
  w.pace = paceOf(mapId, getMainPlayerVo()->getGridPos(), w.path);
}
/// Leads the way around an NPC who stands on the next cell, unless there is no room for that.
void SceneController::passTownsman(MapCell from, std::vector<MapCell>& path) const {
  if (path.size() < 2) return;
  const MapCell next = path.back();
  const MapCell beyond = path[path.size() - 2];
  const bool hasNoJump = cellsBetween(from, next) == 1 && cellsBetween(next, beyond) == 1;
  const auto isTaken = [&](MapCell at) {
    return std::ranges::any_of(actors, [at](auto& a) { return a->getKind() == ACTOR_NPC && a->getGridPos() == at; });
  };
  if (!hasNoJump || !isTaken(next)) return;
  const auto& map = MapUtil::getMapConfigData(mapId);
  const auto isFree = [&](MapCell at) { return map.isTileCanWalk(at.x, at.y) && !isTaken(at); };
  const auto way = wayAround(next, directionTo(next, from), directionTo(next, beyond), isFree);
  if (way.empty()) return;
  path.pop_back();
  path.insert(path.end(), way.rbegin(), way.rend());
}
void SceneController::finishWalk(ActorSo& me) {
  me.act(States::Idle, 0);
  const auto done = std::exchange(walk, {});
  const bool hasArrived = cellsBetween(me.getGridPos(), done->to) <= done->stopCells;
  if (!hasArrived) {
    the<DropController>().markOutOfReach(done->to);
    the<TargetController>().markOutOfReach(done->to);
  }
  dispatch(Event::MainWalkEnded{});
  const bool tookNoStep = done->onSpot;
  if (done->whenDone) protect("arrival", [&] { done->whenDone(tookNoStep); });  // also runs if the way was blocked
}

// ---- travelling ----

void SceneController::travel(i64 map) {
  const auto ways = table<NpcTeleport>().all();
  const auto way = std::ranges::find(ways, map, &NpcTeleport::mapid);
  if (way == ways.end()) {
    endWalk();
    return the<TipController>().showTip("无法直接前往该地图");
  }
  travelsUntil = gameTime() + teleportTime;
  send<c2s::npc_teleport>(way->id);
}
/// Requests to be teleported to the place of the task. Returns false if there is no such task.
bool SceneController::onTaskTeleport(i64 taskId) {
  if (!getTask(taskId)) return false;
  send<c2s::task_teleport>(taskId);
  showIfConnectionHangs();
  return true;
}
/// Requests to be teleported to a place. Some places have a link to an NPC or a fight, to which the player then walks. Returns false if
/// there is no such place.
bool SceneController::onActivityTeleport(i64 teleportId) {
  const auto place = getActivityTeleport(teleportId);
  if (!place) return false;
  const bool walksOnFromThere = !place->linktext.empty();
  if (walksOnFromThere) addLinkInfo(linkInfo(place->linktext));
  travelsUntil = gameTime() + answerTime;  // the player stands still: a step that is sent before the answer would count on the new map
  send<c2s::teleport_event>(teleportId);
  setOutAgainIfLost(place->mapid, [this, teleportId] { onActivityTeleport(teleportId); });
  return true;
}
void SceneController::teleportByNpc(i64 way, i64 map) {
  send<c2s::npc_teleport>(way);
  setOutAgainIfLost(map, [this, way, map] { teleportByNpc(way, map); });
}
/// Called after a request to be teleported to that map. If the connection is lost before the server has answered, the player sets out again
/// once they are back, unless they are elsewhere by then.
void SceneController::setOutAgainIfLost(i64 map, std::function<void()> setOut) {
  const bool staysHere = map == mapId;  // then nothing would show whether the server has moved the player already, and taken the price
  journey = staysHere ? nullptr : std::move(setOut);
  showIfConnectionHangs([this, from = mapId] {
    const auto again = std::exchange(journey, {});
    if (again && mapId == from) again();
  });
}
/// Goes to the place of `link`, such as {1000, 0, npc, map, x, y}.
void SceneController::walkLink() {
  const List to = std::exchange(link, {});
  if (to.size() < 6) return;
  const i64 npc = to[2];
  const i64 map = to[3];
  const MapCell cell{to[4], to[5]};
  if (map != mapId) return;                    // the player has come elsewhere, as after a refused teleport
  if (!npc) return orderToFight(mapId, cell);  // without an NPC, the player fights there
  dispatch(Event::PlayerLeads{});
  playerGotoNpc(mapId, npc, MapUtil::getPixelByGrid(mapId, cell));
}

// ---- fighting ----

static bool isEliteOrBoss(const ActorVo& enemy) { return enemy.getType() != 0; }
/// The cell from which to strike a large enemy, so that neither hides the other; nothing for small enemies, or if nobody can stand there.
static std::optional<MapCell> besideLarge(const ActorVo& enemy, MapCell from) {
  if (!isEliteOrBoss(enemy)) return {};
  const MapCell at = enemy.getGridPos();
  const i64 nearerSide = from.x <= at.x ? -1 : 1;
  const MapCell beside{at.x + nearerSide * blowsReach(enemy.getType()), at.y};
  const auto& map = MapUtil::getMapConfigData(the<SceneController>().getCurMapId());
  const bool canGoThere = map.isTileCanWalk(beside.x, beside.y) && map.getGridGroup(beside) == map.getGridGroup(from);
  if (!canGoThere) return {};
  return beside;
}
/// From how many cells away the player strikes the enemy with this skill: from close enough that the fight can be seen.
static i64 reachOf(i64 skillId, const ActorVo& me, const ActorVo& enemy) {
  constexpr i64 usual = 5;    // cells
  constexpr i64 highest = 4;  // how many rows above the player an enemy may stand: higher up, panels of the main screen cover the names
  const i64 rowsAbove = me.getGridPos().y - enemy.getGridPos().y;
  const i64 inView = rowsAbove > highest ? highest : usual;
  i64 farthest = std::min(getMagicDis(skillId), inView);
  if (ask(Ask::isBehindHouse{}))  // goes one cell closer, so that the player comes out to fight
    farthest = std::min(farthest, cellsBetween(me.getGridPos(), enemy.getGridPos()) - 1);
  return within(farthest, blowsReach(enemy.getType()), inView);
}
void SceneController::playerSkillAttack(i64 skillId, i64 targetId) {
  auto* me = getMainPlayerSo();
  if (!me || me->isDie() || me->isAttState()) return;
  if (isCastOnSelf(skillId)) {
    cast(*me, skillId, targetId, cellBeside(me->getGridPos(), me->getDirStateConst()));
    return pauseWalk();
  }
  const auto enemy = getActorVo(targetId);
  if (!enemy || enemy->isDie()) return;
  const i64 reach = reachOf(skillId, *me, *enemy);
  setMainPlayerTargetId(targetId);
  const bool wasInReach = strike(skillId, targetId, reach);
  if (wasInReach) return;

  // The enemy is too far away: the player walks into reach, and strikes then.
  Walk closer{.map = mapId, .to = enemy->getGridPos(), .stopCells = reach};
  const bool mustTouchEnemy = reach == blowsReach(enemy->getType());
  const auto besideEnemy = besideLarge(*enemy, me->getGridPos());
  if (mustTouchEnemy && besideEnemy) {
    closer.to = *besideEnemy;
    closer.stopCells = 0;
  }
  closer.whenDone = [=, this, expectedAt = enemy->getGridPos()](bool) {
    if (strike(skillId, targetId, reach)) return;
    const auto now = getActorVo(targetId);
    const bool hasGoneOn = now && now->getGridPos() != expectedAt;
    if (hasGoneOn) playerSkillAttack(skillId, targetId);  // follows the enemy
  };
  beginWalk(std::move(closer));
  if (walk && isEliteOrBoss(*enemy)) walk->approacher = targetId;  // these come to meet the player, who then stops earlier
}
/// Strikes the enemy; false if the enemy is too far away, or gone.
bool SceneController::strike(i64 skillId, i64 targetId, i64 reach) {
  auto* me = getMainPlayerSo();
  const auto enemy = getActorVo(targetId);
  if (!me || !enemy || enemy->isDie() || cellsBetween(me->getGridPos(), enemy->getGridPos()) > reach) return false;
  const auto at = enemy->getGridPos();
  me->face(at);
  cast(*me, skillId, targetId, at);
  endWalk();
  return true;
}
void SceneController::cast(ActorSo& me, i64 skillId, i64 targetId, MapCell at) {
  const auto skill = getMagicByLv(skillId);
  me.act(States::Attack, blowTime + double(skill->intone_ms) / 1000);
  constexpr double untilOtherSkills = blowTime;
  the<SkillController>().setCd(skillId, double(skill->cd_ms) / 1000, untilOtherSkills);
  send<c2s::attack>(targetId, skillId, at.x, at.y);
}
void SceneController::sendAttack(MapCell at, i64 skillId) {
  constexpr i64 noTarget = 0;
  send<c2s::attack>(noTarget, skillId, at.x, at.y);
}
bool SceneController::checkIsInRadius(i64 map, MapCell at, i64 cells, const ActorVo& who) const {
  return map == mapId && cellsBetween(who.getGridPos(), at) <= cells;
}
void SceneController::trySendMapCarmove(i64 carId, Direction direction) { send<c2s::car_move>(carId, i64(direction)); }

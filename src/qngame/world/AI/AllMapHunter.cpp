#include "qngame/world/AI/AllMapHunter.h"

#include "core/data/config.h"
#include "core/path/math.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/world/Fields.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/shared/world/leaving.h"
#include "qngame/world/AI/AIController.h"
#include "qngame/world/AI/messages.h"
#include "qngame/world/Scene/MapUtil.h"
#include "qngame/world/Scene/SceneController.h"
#include "qngame/world/Scene/TargetController.h"

static const Service<AllMapHunter> service{Life::Game, 152};

namespace {
constexpr ModuleType MODULE_TYPE_EXP_TASK{32};
constexpr i64 EXP_TASK_CURRENT = 3;

/// Fights the current target, and looks for no other. Returns true if there is nothing to do.
bool fightOn(bool notModifyState) { return the<AIController>()._killMonsterXinShou(AllMapHunter::lookEvery, notModifyState); }
void stopWalking() {
  the<SceneController>().clearMove();
  if (auto* me = the<SceneController>().getMainPlayerSo()) me->stopMovePathAndNoIdle();
}
template <class Test> i64 configInView(Test test) {
  const auto monsters = the<SceneController>().getAllMonstersVo();
  const auto found = std::ranges::find_if(monsters, [&](auto* m) { return m->getHp() > 0 && test(*m); });
  return found == monsters.end() ? 0 : (*found)->getConfigID();
}
/// The look of the monsters for the demon-slaying task, if the player has that task; 0: none.
i64 lookOfExpTask() {
  const i64 task = the<MainPlayData>().getModuleData(MODULE_TYPE_EXP_TASK, EXP_TASK_CURRENT);
  const auto own = task ? the<taskController>().getTaskById(task) : Found<PlayerTask>();
  return own && own->state == TASKSTATE_ING ? getTaskReqData(task).id : 0;
}
/// The kind of monster to kill first: the one for the most important task or, if no task has monsters here, the nearest.
i64 firstToKill() {
  if (const i64 look = lookOfExpTask())
    if (const i64 monster = configInView([&](auto& m) { return m.getModelId() == look; })) return monster;
  for (const i64 monster : ask(Ask::getBountyMonsters{}))
    if (the<TargetController>().getNearestMonsterById(monster)) return monster;
  if (const i64 monster = configInView([](auto& m) { return ask(Ask::checkIsTargetMonster{m.getConfigID()}); })) return monster;
  const auto nearest = the<SceneController>().getActorVo(the<TargetController>().getNearestMonster());
  return nearest ? nearest->getConfigID() : 0;
}
}  // namespace

AllMapHunter::AllMapHunter() { listen<&AllMapHunter::onWalkEnded>(); }
void AllMapHunter::onEnter() {
  const auto& scene = the<SceneController>();
  onExit();
  tour.clear();
  for (auto& place : table<BossPosition>().group(scene.getCurMapId())) tour.push_back({{place.x, place.y}, place.monsterId});
  if (tour.empty()) return;
  curKillPosition = nearestPlace();
  stopWalking();
  autoKillMonsterTimer = every(1, [this] { protect("hunter", [this] { lookAround(); }); });
  updateFirstToKillMonster();
}
static double cellsTo(MapCell place) {
  const auto& scene = the<SceneController>();
  return std::sqrt(Math::distanceWithNoSqrt(MapUtil::getGridByPixel(scene.getCurMapId(), scene.getMainPlayerPosition()), place));
}
size_t AllMapHunter::nearestPlace() const {
  return size_t(std::ranges::min_element(tour, {}, [](auto& stop) { return cellsTo(stop.cell); }) - tour.begin());
}
/// Ends the walk to the next place if there are monsters close by, so that the hunter doesn't pass them.
void AllMapHunter::lookAround() {
  if (!the<SceneController>().getMainPlayerVo()) return;  // the player is between two maps
  updateFirstToKillMonster();
  constexpr double near = 9;
  for (auto& stop : tour) stop.met |= cellsTo(stop.cell) < near && !the<TargetController>().getNearestMonsterById(stop.monster);
  if (!isOnTour || the<AIController>().isPicking()) return;
  const auto monster = the<SceneController>().getActorVo(the<TargetController>().getNearestMonster());
  if (monster && cellsTo(monster->getGridPos()) < near) stopWalking();
}
/// In a contest, turns to a rival who is close before the map's monsters, unless one of those is almost dead.
void AllMapHunter::turnToRival() {
  constexpr double close = 5;
  auto& scene = the<SceneController>();
  if (!isActivityMap(scene.getCurMapId()) || the<AIController>().isPicking()) return;
  const auto& targets = the<TargetController>();
  const auto rival = scene.getActorVo(targets.getNearestMirror()), target = scene.getActorVo(scene.getMainPlayerTargetId());
  const auto isAlmostDown = [&] {
    return target->isMonster() && cellsTo(target->getGridPos()) <= close && 3 * target->getHp() < target->getMaxHp();
  };
  if (!rival || cellsTo(rival->getGridPos()) > close) return;
  if (target && targets.checkIsTargetCanAttack(*target) && (target->isMirror() || isAlmostDown())) return;
  stopWalking();
  scene.setMainPlayerTargetId(rival->getId());
}
void AllMapHunter::onExit() {
  autoKillMonsterTimer.stop();
  firstKillMonsterType = 0;
  isOnTour = false;
  cacheDt = 0;
}
void AllMapHunter::updateFirstToKillMonster() { firstKillMonsterType = firstToKill(); }

void AllMapHunter::onTimer(double dt) {
  if (cacheDt < lookEvery) {
    cacheDt += dt;
    return;
  }
  cacheDt = 0;
  hunt();
}
void AllMapHunter::hunt() {
  turnToRival();
  const auto* me = the<SceneController>().getMainPlayerSo();
  if (me && me->getStatesConsts() == States::Idle) updateFirstToKillMonster();  // a monster of another kind may be nearer by now
  if (firstKillMonsterType) the<AIController>()._killMonsterXinShou(lookEvery, false, firstKillMonsterType);
  if (the<AIController>().getAIStata() != AI_STATA_ALL_MAP_HUNTER || !fightOn(true)) return;  // the player may have given another order
  updateFirstToKillMonster();
  // after a victory, there is nobody to look for
  if (firstKillMonsterType || tour.empty() || myself().told<s2c::fight_state>().isOver) return;
  goOnFromHere();
  isOnTour = true;
  auto& scene = the<SceneController>();
  const i64 map = scene.getCurMapId();
  scene.mainPlayerMoveTo(map, MapUtil::getPixelByGrid(map, tour[curKillPosition].cell), guard([this](bool) { onArrive(); }), 3);
}
/// Continues the tour from the nearest place, without those that were already visited in this round: fights may have led the player away
/// from it, or past later places.
void AllMapHunter::goOnFromHere() {
  constexpr double far = 24, near = 8;
  const size_t here = nearestPlace();
  if (cellsTo(tour[curKillPosition].cell) > far && cellsTo(tour[here].cell) < near) curKillPosition = (here + 1) % tour.size();
  if (std::ranges::all_of(tour, &Stop::met)) {
    for (auto& stop : tour) stop.met = false;
    tour[here].met = tour.size() > 1;
  }
  while (tour[curKillPosition].met) curKillPosition = (curKillPosition + 1) % tour.size();
}
/// Called at a place of the tour: fights the monsters there, or goes on to the next place.
void AllMapHunter::onArrive() {
  if (the<AIController>().getAIStata() != AI_STATA_ALL_MAP_HUNTER || !fightOn(false)) return;
  if (const i64 monster = the<TargetController>().getNearestMonster())
    the<SceneController>().setMainPlayerTargetId(monster);
  else
    curKillPosition = (curKillPosition + 1) % std::max<size_t>(tour.size(), 1);
}

void AllMapHunter::resetTarget(i64 monster) {
  auto& scene = the<SceneController>();
  const auto fresh = scene.getActorVo(monster), target = scene.getActorVo(scene.getMainPlayerTargetId());
  if (!fresh || the<AIController>().isPicking() || (target && target->isMonster() && target->getType() >= fresh->getType())) return;
  if (!the<TargetController>().getNearestMonster()) return;
  stopWalking();
  fightOn(false);
}
void AllMapHunter::forceDoTask() {
  updateFirstToKillMonster();
  if (const i64 monster = the<TargetController>().getNearestMonsterById(firstKillMonsterType))
    the<SceneController>().setMainPlayerTargetId(monster);
}

void goHunting() {
  const auto field = myField();
  if (the<MainPlayData>().mapId == field->mapid) return the<AIController>().setAIState(AI_STATA_ALL_MAP_HUNTER);
  send<c2s::npc_teleport>(field->id);
  ask(Ask::DelaySetAutoGJ{});
}
void huntOn() {
  send<c2s::hunt_on>();
  ask(Ask::DelaySetAutoGJ{});
}

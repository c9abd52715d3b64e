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
enum HudUse : bool { UpdatesHud, KeepsHud };  // for notModifyState: what happens to the main screen's sign of auto-battle

/// Fights the current target or, without one, the nearest monster of that kind.
void fightNearest(i64 kind) { the<AIController>()._killMonsterXinShou(AllMapHunter::lookEvery, UpdatesHud, kind); }
/// Fights the current target, and looks for no other. Returns false if there is nothing to do.
bool fightOn(HudUse use) {
  const bool hasNothingToDo = the<AIController>()._killMonsterXinShou(AllMapHunter::lookEvery, use);
  return !hasNothingToDo;
}
void stopWalking() {
  the<SceneController>().clearMove();
  if (auto* me = the<SceneController>().getMainPlayerSo()) me->stopMovePathAndNoIdle();
}
/// The kind of the first living monster in view that passes the test; 0: there is none.
template <class Test> i64 kindInView(Test test) {
  const auto monsters = the<SceneController>().getAllMonstersVo();
  const auto found = std::ranges::find_if(monsters, [&](auto* m) { return m->getHp() > 0 && test(*m); });
  return found == monsters.end() ? 0 : (*found)->getConfigID();
}
/// The look of the monsters to kill first for the demon-slaying task; 0: none. Players come to lands of bosses for the bosses: there its
/// ordinary monsters, which soon come back, would stop the hunt again and again.
i64 lookOfExpTask() {
  if (isBossLand(the<MainPlayData>().mapId)) return 0;
  const i64 task = the<MainPlayData>().getModuleData(MODULE_TYPE_EXP_TASK, EXP_TASK_CURRENT);
  const auto own = task ? the<taskController>().getTaskById(task) : Found<PlayerTask>();
  return own && own->state == TASKSTATE_ING ? getTaskReqData(task).id : 0;
}
/// The kind of monster to kill first: the one for the most important task or, if no task has monsters here, the nearest.
i64 firstToKill() {
  if (const i64 look = lookOfExpTask())
    if (const i64 monster = kindInView([&](auto& m) { return m.getModelId() == look; })) return monster;
  for (const i64 monster : ask(Ask::getBountyMonsters{}))
    if (the<TargetController>().getNearestMonsterById(monster)) return monster;
  if (const i64 monster = kindInView([](auto& m) { return ask(Ask::checkIsTargetMonster{m.getConfigID()}); })) return monster;
  const auto nearest = the<SceneController>().getActorVo(the<TargetController>().getNearestMonster());
  return nearest ? nearest->getConfigID() : 0;
}
}  // namespace

AllMapHunter::AllMapHunter() {
  listen<&AllMapHunter::onWalkEnded>();
  replies<&AllMapHunter::goHunting>(this);
}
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
  for (auto& stop : tour) stop.isDone |= cellsTo(stop.cell) < near && !the<TargetController>().getNearestMonsterById(stop.monster);
  if (!isOnTour || the<AIController>().isPicking()) return;
  const auto monster = the<SceneController>().getActorVo(the<TargetController>().getNearestMonster());
  if (monster && cellsTo(monster->getGridPos()) < near) stopWalking();
}
/// In a contest, turns from the map's monsters to a rival close by, unless the monster that the player fights is almost dead.
void AllMapHunter::turnToRival() {
  constexpr double close = 5;
  auto& scene = the<SceneController>();
  if (!isActivityMap(scene.getCurMapId()) || the<AIController>().isPicking()) return;
  const auto& targets = the<TargetController>();
  const auto rival = scene.getActorVo(targets.getNearestMirror());
  const auto target = scene.getActorVo(scene.getMainPlayerTargetId());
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
/// Fights the most important enemy in view or, if there is none, walks to the next place of the tour.
void AllMapHunter::hunt() {
  turnToRival();
  const auto* me = the<SceneController>().getMainPlayerSo();
  const bool isIdle = me && me->getStatesConsts() == States::Idle;
  if (isIdle) updateFirstToKillMonster();  // a monster of another kind may be nearer by now
  if (firstKillMonsterType) fightNearest(firstKillMonsterType);
  // fightNearest() may have carried out an order of the player's instead, which can end the hunt.
  const bool isHuntOver = the<AIController>().getAIStata() != AI_STATA_ALL_MAP_HUNTER;
  if (isHuntOver) return;
  const bool isBusy = fightOn(KeepsHud);
  if (isBusy) return;

  updateFirstToKillMonster();
  const bool hasMonsterCome = firstKillMonsterType != 0;  // the next call fights it
  const bool hasWon = myself().told<s2c::fight_state>().isOver;
  if (hasMonsterCome || hasWon || tour.empty()) return;
  walkToNextPlace();
}
void AllMapHunter::walkToNextPlace() {
  goOnFromHere();
  isOnTour = true;
  auto& scene = the<SceneController>();
  const i64 map = scene.getCurMapId();
  constexpr i64 nearEnough = 3;  // cells
  scene.mainPlayerMoveTo(map, MapUtil::getPixelByGrid(map, tour[curKillPosition].cell), guard([this](bool) { onArrive(); }), nearEnough);
}
/// Chooses the next place of the tour that wasn't visited in this round. If fights have led the player far away, to another place of the
/// tour, the tour continues from there.
void AllMapHunter::goOnFromHere() {
  constexpr double far = 24, near = 8;
  const size_t here = nearestPlace();
  const bool wasLedAway = cellsTo(tour[curKillPosition].cell) > far && cellsTo(tour[here].cell) < near;
  if (wasLedAway) curKillPosition = (here + 1) % tour.size();
  if (std::ranges::all_of(tour, &Stop::isDone)) {
    for (auto& stop : tour) stop.isDone = false;
    const bool hasOtherPlaces = tour.size() > 1;  // otherwise the loop below would find no place, and never end
    tour[here].isDone = hasOtherPlaces;
  }
  while (tour[curKillPosition].isDone) curKillPosition = (curKillPosition + 1) % tour.size();
}
/// Called when the walk to a place of the tour has ended: fights on or, without a target, turns to the nearest monster or the next place.
void AllMapHunter::onArrive() {
  if (the<AIController>().getAIStata() != AI_STATA_ALL_MAP_HUNTER) return;
  const bool isBusy = fightOn(UpdatesHud);
  if (isBusy) return;
  if (const i64 monster = the<TargetController>().getNearestMonster())
    the<SceneController>().setMainPlayerTargetId(monster);
  else
    curKillPosition = (curKillPosition + 1) % std::max<size_t>(tour.size(), 1);
}

/// Ends the walk when a boss or an elite has come into view, unless the present target is as important. The next steps of the hunt choose
/// whom to fight.
void AllMapHunter::resetTarget(i64 monster) {
  auto& scene = the<SceneController>();
  const auto fresh = scene.getActorVo(monster);
  const auto target = scene.getActorVo(scene.getMainPlayerTargetId());
  if (!fresh || the<AIController>().isPicking()) return;
  const bool isTargetAsImportant = target && target->isMonster() && target->getType() >= fresh->getType();
  if (isTargetAsImportant) return;
  if (!the<TargetController>().getNearestMonster()) return;  // the player can't fight or reach the new one, nor any other
  stopWalking();
  fightOn(UpdatesHud);
}
/// Turns at once to the nearest monster of the kind to kill first, such as a task's.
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
void AllMapHunter::goHunting(const Ask::goHunting&) { ::goHunting(); }
void returnToHunt() {
  send<c2s::hunt_on>();
  ask(Ask::DelaySetAutoGJ{});
}

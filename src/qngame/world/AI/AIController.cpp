#include "qngame/world/AI/AIController.h"

#include "core/ui/view.h"
#include "platform/os/userdefaults.h"
#include "platform/widget/screen.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/common/setController.h"
#include "qngame/shared/world/Fields.h"
#include "qngame/shared/world/MainTown.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/shared/world/leaving.h"
#include "qngame/world/AI/AllMapHunter.h"
#include "qngame/world/AI/messages.h"
#include "qngame/world/Scene/SceneController.h"
#include "qngame/world/Scene/TargetController.h"

static const Controller<AIController> controller{50};

/// How a map wants the player to fight, by its ai_type.
enum MapAIType : int {
  MAP_AI_TYPE_0,  // not at all
  MAP_AI_TYPE_1,  // to hunt on the whole map
  MAP_AI_TYPE_2,  // to fight nearby enemies
  MAP_AI_TYPE_3,  // to hunt when there is nothing left to fight
  MAP_AI_TYPE_4,  // to hunt, also after standing still for a while
};
constexpr double longIdle = 5;  // seconds

AIController::AIController() {
  using Me = AIController;
  listen<&Me::onMap, &Me::onMonster, &Me::onDropRemoved, &Me::onWalkEnded, &Me::onTasks, &Me::onHurt, &Me::onLead>();
  replies<&Me::DelaySetAutoGJ, &Me::leaveTask, &Me::onSetState, &Me::onGetState, &Me::onGetHunt>(this);
}
void AIController::DelaySetAutoGJ(const Ask::DelaySetAutoGJ&) { fightIn(3); }  // seconds; sooner if the player comes to another map
/// The hunt that goes on, or AI_STATA_NONE. Gathering is part of a hunt: auto-battle does it on the way.
AIStata AIController::getHunt() const {
  const AIStata plan = getPlan();
  if (plan == AI_STATA_CAIJI) return AI_STATA_KILLLMONSTER;
  return isHunt(plan) ? plan : AI_STATA_NONE;
}
/// Gives up the present task and hunts here, since the player has come to this map for something else. The task would lead them away.
void AIController::leaveTask(const Ask::leaveTask&) {
  if (stata == AI_STATA_TASK) setAIState(AI_STATA_KILLLMONSTER);
}
void AIController::fightIn(double seconds) {
  delayedStart = after(seconds, [this] { setAIState(AI_STATA_KILLLMONSTER); });
}
void AIController::reset() {
  setAIState(AI_STATA_NONE);
  the<AllMapHunter>().onExit();
  delayedStart.stop();
  isHavePick = isNeedPick = picking = isInXinShouFB = staysHere = false;
  chosenField = lastMap = 0;
}

void AIController::setAIState(AIStata next, const AIData& data) {
  delayedStart.stop();
  if (next == stata) return;
  auto& scene = the<SceneController>();
  const bool isMapForHunt = scene.getMapAIType() == MAP_AI_TYPE_1;  // there, AllMapHunter goes on looking around in other states
  const AIStata last = stata;
  if (last == AI_STATA_ALL_MAP_HUNTER && !isMapForHunt) the<AllMapHunter>().onExit();
  aiMonsterId = 0;
  stata = next;
  aiData = data;
  if (next == AI_STATA_NONE) idleTime = standByTime = standing = 0;
  // Shows whether auto-battle is on. Tasks show this themselves at each step, and short errands leave it as it was.
  if (next == AI_STATA_NONE || isHunt(next)) the<HudController>().setGuaJiStata(next != AI_STATA_NONE);
  if (data.targetId) scene.setMainPlayerTargetId(data.targetId);
  dispatch(Event::AIStateChange{next});
  if (stata == AI_STATA_ALL_MAP_HUNTER) the<AllMapHunter>().onEnter();  // not `next`: the event may have led to another state
}
void AIController::forceDoTask() {
  if (stata == AI_STATA_ALL_MAP_HUNTER) the<AllMapHunter>().forceDoTask();
}

/// Runs a step of auto-battle. If a step fails, the error is reported, and the next frame runs another step.
void AIController::onTimer(double dt) {
  const auto* scene = maybe<SceneController>();
  if (!scene || !scene->getMainPlayerVo()) return;              // the player is between two maps
  if (the<ViewManager>().isOpened("FubenEnterEffect")) return;  // otherwise a fight could be over before the curtain opens
  protect("auto-battle", [&] {
    constexpr i64 anything = 0;
    if (stata != AI_STATA_NONE && stata != AI_STATA_TASK) leaveWhereNobodyIsLeft(dt);
    if (isHunt(stata)) moveOnUnattended();
    measureTimeAlone(dt);
    if (isHunt(stata)) showFight();
    switch (stata) {
      case AI_STATA_NONE: return idle(dt);
      case AI_STATA_KILLLMONSTER: return fightAnyEnemy(dt);
      case AI_STATA_KILLLTARGET: return _killTarget(dt);
      case AI_STATA_TASK: return _autoTask(dt);
      case AI_STATA_CAIJI: return _caiji(anything);
      case AI_STATA_ALL_MAP_HUNTER: return the<AllMapHunter>().onTimer(dt);
      case AI_STATA_GET_DROP: return collectLoot(dt);
    }
  });
}
/// Measures for how long the player has stood without an enemy in view.
void AIController::measureTimeAlone(double dt) {
  const auto& targets = the<TargetController>();
  const bool waits = !the<SceneController>().getMainPlayerIsMoving() && !targets.getNearestMonster() && !targets.getNearestMirror();
  alone = waits ? alone + dt : 0;
}
/// Shows on the main screen that auto-battle is on, but not while the player only waits for enemies to come.
void AIController::showFight() {
  constexpr double patience = 3;
  the<HudController>().setGuaJiStata(alone < patience);
}

// ---- for players who have put the game aside ----
//
// Absent players must not lose a night of hunting. The character starts to hunt again by itself:
//   after a minute, in the town or after a victory, if it wants to fight  leaveWhereNobodyIsLeft
//   after ten minutes, if it stands idle                                  goOnUnattended
//   after ten minutes, in a field far below its level or without monsters moveOnUnattended
//   at the next login, on any device, if it hunted at the last logout     goOnAsBefore
// The server decides where returnToHunt() leads (localserver/worldways.cpp). Code that could hold up an absent player, such as a popup that
// waits for an answer, checks `unattended` itself.

/// Leads the player to a field from places where nobody is left to fight: the town, or a map whose fight is over. This happens after a
/// minute without a touch, unless the player wants to wait (stayHere). While the player uses windows, it takes longer: see measureWait().
/// Only monsters count as enemies here, since other players may come again and again.
void AIController::leaveWhereNobodyIsLeft(double dt) {
  constexpr double patience = 60;                     // seconds
  constexpr double patienceAtWindows = 3 * patience;  // by then, the window of a victory has closed
  const bool isInTown = the<MainPlayData>().mapId == mainTown;
  if (!isInTown && !myself().told<s2c::fight_state>().isOver) return;
  const bool isOnTheWay = isInTown && the<SceneController>().getMainPlayerIsMoving();
  const bool waits = !isOnTheWay && !the<TargetController>().getNearestMonster();
  measureWait(dt, waits, isInTown);
  if (waited > patience || waitedAtWindows > patienceAtWindows) {
    waited = waitedAtWindows = 0;
    returnToHunt();
  }
  pointOutMainTaskInTown(dt, waits, isInTown);
}
/// Points out the main task to players who wait in the town, long before they are led to a field.
void AIController::pointOutMainTaskInTown(double dt, bool waits, bool isInTown) {
  idleTime = waits ? idleTime + dt : 0;
  if (!isInTown || idleTime < 2 * longIdle) return;
  idleTime = 0;
  the<HudController>().showZhuXianEffect();
}
/// Measures for how long nobody has been left to fight. A touch starts this time anew. While the player uses windows in the town, it passes
/// ten times more slowly. While they use windows on a map whose fight is over, it stands still, and waitedAtWindows passes instead, which
/// touches don't change.
void AIController::measureWait(double dt, bool waits, bool isInTown) {
  constexpr double shareWhileReading = 0.1;
  const bool reads = the<ViewManager>().isWindowOpen();
  if (!waits || staysHere || ask(Ask::isInQuiz{})) {
    waited = waitedAtWindows = 0;
  } else if (reads && !isInTown) {
    waitedAtWindows += dt;
  } else {
    waited += reads ? dt * shareWhileReading : dt;
    const double sinceTouch = the<Screen>().getIdle();
    if (waited > sinceTouch) waited = sinceTouch;  // a touch starts the time anew
  }
}
/// Runs in each frame in which the character does nothing on its own.
void AIController::idle(double dt) {
  const auto* me = the<SceneController>().getMainPlayerSo();
  standing = me && me->getStatesConsts() == States::Idle ? standing + dt : 0;
  if (!standing) aiData.pickWait = 0;  // the player has moved on, and no longer waits for the loot of a beaten enemy
  if (aiData.pickWait > 0) {
    const bool stillWaits = waitForPick(dt);                // counts pickWait down
    if (!stillWaits) return setAIState(AI_STATA_GET_DROP);  // the loot lies on the ground now
  }
  // On the hunting maps of new players, nothing points out the main task, and only a long absence starts a hunt.
  if (isInXinShouFB) return goOnUnattended();
  remindOfMainTask(dt);
  if (isNeedAutoChangeToMapAIType(dt)) dealTheAIChange(the<SceneController>().getCurMapId(), afterFight);
  goOnUnattended();
  const bool isStillIdle = isNoAI();  // whether none of these calls has started auto-battle
  if (isStillIdle) the<HudController>().setGuaJiStata(false);
}
/// Points out the main task to newcomers who stand idle, but not to those who are on the way to hand it in.
void AIController::remindOfMainTask(double dt) {
  idleTime = standing ? idleTime + dt : 0;
  const bool isNewcomer = the<MainPlayData>().level < AutoRun_MainTask_Level;
  if (!isNewcomer || idleTime <= longIdle) return;
  idleTime = 0;
  the<HudController>().showZhuXianEffect();
}
/// Starts auto-battle if the player has put the game aside while the character stood idle, for example at a closed gate, or at a window to
/// which a task led.
void AIController::goOnUnattended() {
  const bool isAbandoned = std::min(standing, the<Screen>().getIdle()) >= unattended;
  if (!isAbandoned || ask(Ask::isInCaiji{}) || ask(Ask::isInQuiz{})) return;
  const i64 map = the<MainPlayData>().mapId;
  if (map == mainTown) {
    standing = 0;
    returnToHunt();
  } else if (the<TargetController>().getNearestMonster()) {
    setAIState(AI_STATA_KILLLMONSTER);
  } else if (!isActivityMap(map)) {
    setAIState(AI_STATA_ALL_MAP_HUNTER);  // no monster comes to this place
  } else if (myself().told<s2c::fight_state>().isOver) {
    setAIState(AI_STATA_KILLLMONSTER);  // takes the loot that is left here, and then leads the player out
  }
}
/// Leads absent players to a better field: from a field far below their level, unless they have chosen it themselves, and from maps without
/// monsters, such as the camp on the cross server.
void AIController::moveOnUnattended() {
  constexpr double patience = 10;
  const i64 map = the<MainPlayData>().mapId;
  if (delayedStart || map == chosenField || the<Screen>().getIdle() < unattended) return;
  if (isOutgrown(map)) return goHunting();
  const bool isField = map != mainTown && !isActivityMap(map);
  if (isField && alone > patience && !isInhabited(map)) returnToHunt();
}
static std::string fieldKey() { return text("chosenField.%s", the<MainPlayData>().playerId); }
/// Auto-battle leads absent players out of a field that they have outgrown, but not if they have chosen that field themselves. So such a
/// choice is remembered. Other fields needn't be.
void AIController::chooseField(i64 map) {
  chosenField = isOutgrown(map) ? map : 0;
  the<UserDefaults>().setInteger(fieldKey(), chosenField);
}
/// Runs at the login. The player's last choice of a field still counts if they are there, but not on another map.
void AIController::gameStartCallback() {
  constexpr double eachFrame = 0.001;
  frame = every(eachFrame, [this] { onTimer(the<TimerManager>().getDeltaTime()); });
  goOnAsBefore();
  const i64 lastChoice = the<UserDefaults>().getInteger(fieldKey());
  if (lastChoice) chooseField(lastChoice == the<MainPlayData>().mapId ? lastChoice : 0);
}
/// Continues the hunt of a player who was hunting at the last logout, also on another device. Tasks wait until the player touches them.
void AIController::goOnAsBefore() {
  constexpr double often = 1;
  if (the<setController>().getValueByKey(SET_TYPE_HUNTS)) DelaySetAutoGJ({});
  looks = every(often, [this] { rememberHunt(); });
}
void AIController::rememberHunt() {
  if (delayedStart) return;  // the hunt is about to begin: a player who leaves now must not lose it
  const i64 hunts = getHunt() != AI_STATA_NONE;
  auto& settings = the<setController>();
  if (settings.getValueByKey(SET_TYPE_HUNTS) != hunts) settings.setSetValue(SET_TYPE_HUNTS, hunts);
}
/// Fights back if a monster strikes a player who has lost over half their life and does nothing, for example while reading a window.
void AIController::onHurt(const Event::Hurt& e) {
  constexpr double patience = 3;
  const auto me = the<SceneController>().getMainPlayerVo();
  const auto attacker = the<SceneController>().getActorVo(e.attacker);
  if (!me || e.role_id != me->getId() || !attacker) return;
  assailant = {e.attacker, gameTime()};
  if (!isNoAI() || standing < patience || !attacker->isMonster()) return;
  if (me->getHp() * 2 < me->getMaxHp() && !ask(Ask::isInCaiji{})) setAIState(AI_STATA_KILLLMONSTER);
}

/// Counts how long the player stands still, and begins a hunt after a while. Returns whether it has begun one.
bool AIController::huntAfterLongIdle(double dt) {
  standByTime += dt;
  if (standByTime <= longIdle) return false;
  dealTheAIChange(the<SceneController>().getCurMapId(), atEntry);  // begins the hunt as if the player had just come to this map
  standByTime = 0;
  return true;
}
/// Whether the map's own way of fighting should begin: after a fight or, on some maps, once the player has stood still for a while. While
/// the player fights everybody, this is only called between two enemies.
bool AIController::isNeedAutoChangeToMapAIType(double dt) {
  auto& scene = the<SceneController>();
  if (scene.canNotMove()) return false;  // for example on the way to another map
  const i64 type = scene.getMapAIType();
  const bool isPassive = type == MAP_AI_TYPE_0;
  const bool huntsAfterFights = type == MAP_AI_TYPE_3;
  const bool huntsWhenIdle = type == MAP_AI_TYPE_4;
  const bool stands = !scene.getMainPlayerIsMoving();
  const bool fightsEverybody = stata == AI_STATA_KILLLMONSTER;
  const bool fightsOnlyOne = stata == AI_STATA_KILLLTARGET;
  if (huntsAfterFights && fightsEverybody && stands) return true;
  if (huntsWhenIdle && stands && !ask(Ask::isInCaiji{})) {
    const bool hasBegunToHunt = huntAfterLongIdle(dt);
    if (hasBegunToHunt) return true;
  }
  if (isPassive || !fightsOnlyOne) return false;
  const auto* me = scene.getMainPlayerSo();
  const bool isIdle = me && me->getStatesConsts() == States::Idle;
  return isIdle && hasLostTarget();
}
/// Begins the map's own way of fighting. isEntry: whether the player has just come to the map, or has stood still there for a while;
/// otherwise, a fight has ended.
void AIController::dealTheAIChange(i64 mapId, bool isEntry) {
  const auto map = getScene(mapId);
  if (!map) return;
  const bool hasNoOtherPlan = stata == AI_STATA_NONE || stata == AI_STATA_KILLLTARGET;
  switch (map->ai_type) {
    case MAP_AI_TYPE_1: return setAIState(AI_STATA_ALL_MAP_HUNTER);
    case MAP_AI_TYPE_2: return setAIState(AI_STATA_KILLLMONSTER);
    // On maps of the next two types, players begin the first fight themselves.
    case MAP_AI_TYPE_0:
      if (!isEntry) setAIState(AI_STATA_KILLLMONSTER);
      return;
    case MAP_AI_TYPE_3:
      if (!isEntry) setAIState(AI_STATA_ALL_MAP_HUNTER);
      return;
    case MAP_AI_TYPE_4:
      if (isEntry || hasNoOtherPlan) setAIState(AI_STATA_ALL_MAP_HUNTER);
      return;
    default: return;
  }
}

void AIController::onMap(const Event::MapChange& e) {
  picking = staysHere = false;
  waited = waitedAtWindows = 0;
  aiData.pickWait = 0;
  aiData.pickTarget = 0;
  const bool isBack = std::exchange(lastMap, e.mapId) == e.mapId;  // on the same map again, for example after a lost connection
  if (stata == AI_STATA_TASK && !isBack) {
    const i64 mapOfTask = getMapIdByBossId(getTaskReqData(aiData.task_id).id);
    if (mapOfTask != e.mapId) leaveTask({});  // the player has come here for another reason
  }
  isInXinShouFB = isXinShouMap(e.mapId);
  const bool comesToBosses = isBossLand(e.mapId) && isNoAI();  // players who come to a land of bosses hunt there
  if (delayedStart || comesToBosses) fightIn(timeToSetOut);
  dealTheAIChange(e.mapId, atEntry);
  if (stata == AI_STATA_ALL_MAP_HUNTER) the<AllMapHunter>().onEnter();  // the hunter has a separate tour on each map
}
/// Makes a hunter turn to a boss or an elite that comes into view, and ends the way to a task's monsters when one of them comes into view.
void AIController::onMonster(const Event::AddMonsterEntity& e) {
  const auto monster = the<SceneController>().getActorVo(e.role_id);
  if (!monster) return;
  const bool isOnTheWay = stata == AI_STATA_TASK && aiData.step == TASK_STATA_ING;
  if (isOnTheWay && aiMonsterId && isAlike(aiMonsterId, monster->getConfigID())) {
    aiData.step = TASK_STATA_KILL;
    if (auto* me = the<SceneController>().getMainPlayerSo()) me->doIdle();
  }
  if (stata == AI_STATA_ALL_MAP_HUNTER && (monster->isBoss() || monster->isJinyin())) the<AllMapHunter>().resetTarget(e.role_id);
}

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
constexpr double longIdle = 5;

AIController::AIController() {
  using Me = AIController;
  listen<&Me::onMap, &Me::onMonster, &Me::onDropRemoved, &Me::onWalkEnded, &Me::onTasks, &Me::onHurt, &Me::onLead>();
  replies<&Me::DelaySetAutoGJ, &Me::leaveTask, &Me::onWish, &Me::tellState, &Me::tellHunt>(this);
}
void AIController::DelaySetAutoGJ(const Ask::DelaySetAutoGJ&) { fightIn(3); }  // seconds; sooner if the player comes to another map
/// The hunt that goes on, or AI_STATA_NONE. Gathering is part of a hunt: auto-battle does it on the way.
AIStata AIController::tellHunt(const Ask::getHunt&) {
  const AIStata plan = getPlan();
  return plan == AI_STATA_CAIJI ? AI_STATA_KILLLMONSTER : isHunt(plan) ? plan : AI_STATA_NONE;
}
/// Gives up the task under way, which would lead the player away: they have come here for something else, and hunt here.
void AIController::leaveTask(const Ask::leaveTask&) {
  if (stata == AI_STATA_TASK) setAIState(AI_STATA_KILLLMONSTER);
}
void AIController::fightIn(double seconds) {
  later = after(seconds, [this] { setAIState(AI_STATA_KILLLMONSTER); });
}
void AIController::reset() {
  setAIState(AI_STATA_NONE);
  the<AllMapHunter>().onExit();
  later.stop();
  isHavePick = isNeedPick = picking = isInXinShouFB = staysHere = false;
  chosenField = lastMap = 0;
}

void AIController::setAIState(AIStata state, const AIData& data) {
  later.stop();  // the timer for a fight that was to begin later
  if (state == stata) return;
  auto& scene = the<SceneController>();
  if (stata == AI_STATA_ALL_MAP_HUNTER && scene.getMapAIType() != MAP_AI_TYPE_1) the<AllMapHunter>().onExit();
  aiMonsterId = 0;
  stata = state;
  aiData = data;
  if (state == AI_STATA_NONE) idleTime = standByTime = standing = 0;
  if (state == AI_STATA_NONE || isHunt(state)) the<HudController>().setGuaJiStata(state != AI_STATA_NONE);
  if (data.targetId) scene.setMainPlayerTargetId(data.targetId);
  dispatch(Event::AIStateChange{state});
  if (stata == AI_STATA_ALL_MAP_HUNTER) the<AllMapHunter>().onEnter();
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
    if (stata != AI_STATA_NONE && stata != AI_STATA_TASK) leaveWhereNobodyIsLeft(dt);
    if (isHunt(stata)) moveOnUnattended();
    lookForEnemies(dt);
    switch (stata) {
      case AI_STATA_NONE: return idle(dt);
      case AI_STATA_KILLLMONSTER: fight(dt, false, {}); return;
      case AI_STATA_KILLLTARGET: return _killTarget(dt);
      case AI_STATA_TASK: return _autoTask(dt);
      case AI_STATA_CAIJI: return _caiji(0);
      case AI_STATA_ALL_MAP_HUNTER: return the<AllMapHunter>().onTimer(dt);
      case AI_STATA_GET_DROP: return gather(dt);
    }
  });
}
/// Hunts while the player waits for enemies to come. The main screen doesn't show this as a fight.
void AIController::lookForEnemies(double dt) {
  const auto& targets = the<TargetController>();
  const bool waits = !the<SceneController>().getMainPlayerIsMoving() && !targets.getNearestMonster() && !targets.getNearestMirror();
  alone = waits ? alone + dt : 0;
  if (stata == AI_STATA_KILLLMONSTER || stata == AI_STATA_ALL_MAP_HUNTER) showFight();
}
void AIController::showFight() {
  constexpr double patience = 3;
  the<HudController>().setGuaJiStata(alone < patience);
}

// ---- for players who have put the game aside ----
//
// Absent players must not lose a night of hunting. The character starts to hunt again by itself:
//   after a minute, if it wants to fight but no enemy is left             leaveWhereNobodyIsLeft
//   after ten minutes, if it stands idle                                  goOnUnattended
//   after ten minutes, in a field far below its level or without monsters moveOnUnattended
//   at the next login, on any device, if it hunted at the last logout     goOnAsBefore
// The server decides where huntOn() leads (localserver/worldways.cpp). Code that could hold up an absent player, such as a popup that waits
// for an answer, checks `unattended` itself.

/// Leads the player out of places where nobody is left to fight: the town, or a map whose fight is over. In the town, the main task is
/// pointed out first. After a minute without a touch, the player is led to a field, unless they want to wait (stayHere). On other maps,
/// three minutes are enough even if the player uses windows. Only monsters count as enemies here, since other players may come again and
/// again.
void AIController::leaveWhereNobodyIsLeft(double dt) {
  // patience: seconds; whoReads: while the player reads a window, only a tenth of the time counts
  constexpr double patience = 60, whoReads = 0.1;
  constexpr double atWindows = 3 * patience;  // seconds with open windows on other maps: by then, the window of a victory has closed
  const bool isInTown = the<MainPlayData>().mapId == mainTown;
  if (!isInTown && !myself().told<s2c::fight_state>().isOver) return;
  const bool isOnHisWay = isInTown && the<SceneController>().getMainPlayerIsMoving();
  const bool waits = !isOnHisWay && !the<TargetController>().getNearestMonster();
  const bool reads = the<ViewManager>().isReading();
  if (!waits || staysHere || ask(Ask::isInQuiz{}))
    waited = lookedAway = 0;
  else if (reads && !isInTown)
    lookedAway += dt;
  else
    waited = std::min(waited + (reads ? dt * whoReads : dt), the<Screen>().getIdle());
  if (waited > patience || lookedAway > atWindows) {
    waited = lookedAway = 0;
    huntOn();
  }
  idleTime = waits ? idleTime + dt : 0;
  if (!isInTown || idleTime < 2 * longIdle) return;
  idleTime = 0;
  the<HudController>().showZhuXianEffect();
}
void AIController::idle(double dt) {
  const auto* me = the<SceneController>().getMainPlayerSo();
  standing = me && me->getStatesConsts() == States::Idle ? standing + dt : 0;
  if (!standing) aiData.pick = 0;  // the player has moved on, and no longer waits for the loot of a beaten enemy
  if (aiData.pick > 0 && !waitsForPick(dt)) return setAIState(AI_STATA_GET_DROP);
  if (isInXinShouFB) return goOnUnattended();
  idleTime = standing ? idleTime + dt : 0;  // players on the way to hand a task in needn't be shown the task
  if (the<MainPlayData>().level < AutoRun_MainTask_Level && idleTime > longIdle) {
    idleTime = 0;
    the<HudController>().showZhuXianEffect();
  }
  if (isNeedAutoChangeToMapAIType(dt)) dealTheAIChange(the<SceneController>().getCurMapId(), false);
  goOnUnattended();
  if (isNoAI()) the<HudController>().setGuaJiStata(false);
}
/// Continues for players who have put the game aside at a closed gate, or at a window to which a task led. Otherwise they would lose the
/// night.
void AIController::goOnUnattended() {
  if (std::min(standing, the<Screen>().getIdle()) < unattended || ask(Ask::isInCaiji{}) || ask(Ask::isInQuiz{})) return;
  const i64 map = the<MainPlayData>().mapId;
  if (map == mainTown) {
    standing = 0;
    huntOn();
  } else if (the<TargetController>().getNearestMonster()) {
    setAIState(AI_STATA_KILLLMONSTER);
  } else if (!isActivityMap(map)) {
    setAIState(AI_STATA_ALL_MAP_HUNTER);  // no monster comes to this place
  } else if (myself().told<s2c::fight_state>().isOver) {
    setAIState(AI_STATA_KILLLMONSTER);  // gathers what is free on this map, and then leads the player out
  }
}
/// Leads absent players out of fields with monsters far below their level, which give hardly any experience, and off maps without monsters,
/// such as the camp on the cross server: they would lose the night.
void AIController::moveOnUnattended() {
  constexpr double patience = 10;
  const i64 map = the<MainPlayData>().mapId;
  const auto isDeserted = [&] { return alone > patience && map != mainTown && !isActivityMap(map) && !isInhabited(map); };
  if (later || map == chosenField || the<Screen>().getIdle() < unattended) return;
  if (isOutgrown(map)) return goHunting();
  if (isDeserted()) huntOn();
}
static std::string fieldKey() { return text("chosenField.%s", the<MainPlayData>().playerId); }
void AIController::chooseField(i64 map) {
  chosenField = isOutgrown(map) ? map : 0;
  the<UserDefaults>().setInteger(fieldKey(), chosenField);
}
/// Players who return to the field that they had chosen stay there. On another map, they have other plans.
void AIController::gameStartCallback() {
  frame = every(0.001, [this] { onTimer(the<TimerManager>().getDeltaTime()); });
  goOnAsBefore();
  if (const i64 before = the<UserDefaults>().getInteger(fieldKey())) chooseField(before == the<MainPlayData>().mapId ? before : 0);
}
/// Continues the hunt of a player who was hunting at the last logout, also on another device. A task waits for a touch.
void AIController::goOnAsBefore() {
  constexpr double often = 1;
  if (the<setController>().getValueByKey(SET_TYPE_HUNTS)) DelaySetAutoGJ({});
  looks = every(often, [this] { rememberHunt(); });
}
void AIController::rememberHunt() {
  const i64 hunts = tellHunt({}) != AI_STATA_NONE;
  if (auto& settings = the<setController>(); settings.getValueByKey(SET_TYPE_HUNTS) != hunts) settings.setSetValue(SET_TYPE_HUNTS, hunts);
}
/// Fights back for a player who has lost half their life to monsters and does nothing about it, for example while reading a window.
void AIController::onHurt(const Event::Hurt& e) {
  constexpr double patience = 3;
  const auto me = the<SceneController>().getMainPlayerVo(), attacker = the<SceneController>().getActorVo(e.attacker);
  if (!me || e.role_id != me->getId() || !attacker) return;
  assailant = {e.attacker, gameTime()};
  if (!isNoAI() || standing < patience || !attacker->isMonster()) return;
  if (me->getHp() * 2 < me->getMaxHp() && !ask(Ask::isInCaiji{})) setAIState(AI_STATA_KILLLMONSTER);
}

/// Whether the character has finished its order, so that the map's own way of fighting begins.
bool AIController::isNeedAutoChangeToMapAIType(double dt) {
  auto& scene = the<SceneController>();
  if (scene.canNotMove()) return false;  // the player is going to another map, for another reason
  const i64 type = scene.getMapAIType();
  const bool stands = !scene.getMainPlayerIsMoving();
  if (type == MAP_AI_TYPE_3 && stata == AI_STATA_KILLLMONSTER && stands) return true;
  if (type == MAP_AI_TYPE_4 && stands && !ask(Ask::isInCaiji{})) {
    standByTime += dt;
    if (standByTime > longIdle) {
      dealTheAIChange(scene.getCurMapId(), true);
      standByTime = 0;
      return true;
    }
  }
  const auto* me = scene.getMainPlayerSo();
  if (type == MAP_AI_TYPE_0 || stata != AI_STATA_KILLLTARGET || !me || me->getStatesConsts() != States::Idle) return false;
  const auto target = scene.getActorVo(me->getTargetID());
  return !target || target->HavaStatuBit(STATUS_INVISIBLE) || !the<TargetController>().checkIsTargetCanAttack(*target);
}
void AIController::dealTheAIChange(i64 mapId, bool isEntry) {
  const auto map = getScene(mapId);
  if (!map) return;
  const bool free = stata == AI_STATA_NONE || stata == AI_STATA_KILLLTARGET;
  switch (map->ai_type) {
    case MAP_AI_TYPE_0:
      if (!isEntry) setAIState(AI_STATA_KILLLMONSTER);
      return;
    case MAP_AI_TYPE_1: return setAIState(AI_STATA_ALL_MAP_HUNTER);
    case MAP_AI_TYPE_2: return setAIState(AI_STATA_KILLLMONSTER);
    case MAP_AI_TYPE_3:
      if (!isEntry) setAIState(AI_STATA_ALL_MAP_HUNTER);
      return;
    case MAP_AI_TYPE_4:
      if (isEntry || free) setAIState(AI_STATA_ALL_MAP_HUNTER);
      return;
    default: return;
  }
}

void AIController::onMap(const Event::MapChange& e) {
  picking = staysHere = false;
  waited = lookedAway = 0;
  aiData.pick = 0;
  aiData.pickTarget = 0;
  const bool isBack = std::exchange(lastMap, e.mapId) == e.mapId;  // whether this is the same map as before a lost connection
  if (stata == AI_STATA_TASK && !isBack && getTaskReqData(aiData.task_id).id / 10000 != e.mapId)
    leaveTask({});  // the player has come here for another reason
  isInXinShouFB = isXinShouMap(e.mapId);
  if (later || (isBossLand(e.mapId) && isNoAI())) fightIn(timeToSetOut);  // players who come to a boss hunt there
  dealTheAIChange(e.mapId, true);
  if (stata == AI_STATA_ALL_MAP_HUNTER) the<AllMapHunter>().onEnter();  // the hunter has a separate tour on each map
}
/// Makes a hunter turn to a boss or an elite that comes into view, and ends the way to a task's monsters when one of them comes into view.
void AIController::onMonster(const Event::AddMonsterEntity& e) {
  const auto monster = the<SceneController>().getActorVo(e.role_id);
  if (!monster) return;
  if (stata == AI_STATA_TASK && aiData.step == TASK_STATA_ING && aiMonsterId && isAlike(aiMonsterId, monster->getConfigID())) {
    aiData.step = TASK_STATA_KILL;
    if (auto* me = the<SceneController>().getMainPlayerSo()) me->doIdle();
  }
  if (stata == AI_STATA_ALL_MAP_HUNTER && (monster->isBoss() || monster->isJinyin())) the<AllMapHunter>().resetTarget(e.role_id);
}

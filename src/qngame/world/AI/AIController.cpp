#include "qngame/world/AI/AIController.h"

#include "core/ui/view.h"
#include "platform/os/userdefaults.h"
#include "platform/widget/screen.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/common/Ask.h"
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

/// What a map asks for, by its ai_type.
enum MapAIType : int {
  MAP_AI_TYPE_0,  // nothing
  MAP_AI_TYPE_1,  // to hunt all over it
  MAP_AI_TYPE_2,  // to fight what is around
  MAP_AI_TYPE_3,  // to hunt once there is nothing left to fight
  MAP_AI_TYPE_4,  // to hunt, and again after standing still
};
constexpr double longIdle = 5;

AIController::AIController() {
  using Me = AIController;
  listen<&Me::onMap, &Me::onMonster, &Me::onDropRemoved, &Me::onWalkEnded, &Me::onTasks, &Me::onHurt, &Me::onLead>();
  replies<&Me::DelaySetAutoGJ, &Me::leaveTask, &Me::onWish, &Me::tellState, &Me::tellHunt>(this);
}
void AIController::DelaySetAutoGJ(const Ask::DelaySetAutoGJ&) { fightIn(3); }  // if no other map comes until then
/// Auto-battle gathers on its way.
AIStata AIController::tellHunt(const Ask::getHunt&) {
  const AIStata plan = getPlan();
  return plan == AI_STATA_CAIJI ? AI_STATA_KILLLMONSTER : isHunt(plan) ? plan : AI_STATA_NONE;
}
/// The player has come here for something else, and hunts here: a task under way would call him back.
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
  later.stop();  // whoever has other plans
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

/// An error in a step is reported, and the next frame takes another.
void AIController::onTimer(double dt) {
  const auto* scene = maybe<SceneController>();
  if (!scene || !scene->getMainPlayerVo()) return;              // between two maps
  if (the<ViewManager>().isOpened("FubenEnterEffect")) return;  // no fight is over before its curtain opens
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
/// Auto-battle stays on while the player waits for somebody to come, but the main screen doesn't say then that he fights.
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

// ---- who has put the game aside ----
//
// No night is to be lost, whatever he was at. He goes on by himself
//   after a minute, where he looks for enemies and nobody is left          leaveWhereNobodyIsLeft
//   after ten, where he stands idle                                        goOnUnattended
//   after ten, in a field far below him, or on a map without monsters      moveOnUnattended
//   with the next login, on whatever device, if he hunted when he left     goOnAsBefore
// Where huntOn() leads is for the server to say (localserver/worldways.cpp). What would keep him from it, such as a popup that waits for an
// answer, looks for `unattended` itself.

/// Whoever fights on in the town when nobody is left there is shown where to go. Who doesn't look goes by himself, unless he wants to wait;
/// so he does from a land where there was only a boss, who has fallen, or nothing that he could pay for; other players who come again and
/// again don't keep him there, nor what he touches in windows meanwhile: there he looks after other things.
void AIController::leaveWhereNobodyIsLeft(double dt) {
  constexpr double patience = 60, whoReads = 0.1;  // has ten times as much
  constexpr double atWindows = 3 * patience;       // a victory's own one has closed by then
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
  if (waited > patience || lookedAway > atWindows) waited = lookedAway = 0, huntOn();
  idleTime = waits ? idleTime + dt : 0;
  if (!isInTown || idleTime < 2 * longIdle) return;
  idleTime = 0;
  the<HudController>().showZhuXianEffect();
}
void AIController::idle(double dt) {
  const auto* me = the<SceneController>().getMainPlayerSo();
  standing = me && me->getStatesConsts() == States::Idle ? standing + dt : 0;
  if (!standing) aiData.pick = 0;  // he has other plans than the spoils of the one enemy whom he has beaten
  if (aiData.pick > 0 && !waitsForPick(dt)) return setAIState(AI_STATA_GET_DROP);
  if (isInXinShouFB) return goOnUnattended();
  idleTime = standing ? idleTime + dt : 0;  // on his way to hand a task in, nobody has to be shown it
  if (the<MainPlayData>().level < AutoRun_MainTask_Level && idleTime > longIdle) {
    idleTime = 0;
    the<HudController>().showZhuXianEffect();
  }
  if (isNeedAutoChangeToMapAIType(dt)) dealTheAIChange(the<SceneController>().getCurMapId(), false);
  goOnUnattended();
  if (isNoAI()) the<HudController>().setGuaJiStata(false);
}
/// Who has put the game aside at a gate that is still closed, or at a window to which a task led, doesn't find that the night is lost.
void AIController::goOnUnattended() {
  if (std::min(standing, the<Screen>().getIdle()) < unattended || ask(Ask::isInCaiji{}) || ask(Ask::isInQuiz{})) return;
  const i64 map = the<MainPlayData>().mapId;
  if (map == mainTown)
    standing = 0, huntOn();
  else if (the<TargetController>().getNearestMonster())
    setAIState(AI_STATA_KILLLMONSTER);
  else if (!isActivityMap(map))
    setAIState(AI_STATA_ALL_MAP_HUNTER);  // none comes to where he stands
  else if (myself().told<s2c::fight_state>().isOver)
    setAIState(AI_STATA_KILLLMONSTER);  // takes what is free there, and then leads him out
}
/// Monsters far below him teach next to nothing: a night among them would be lost. So it would where none live, as in the camp abroad.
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
/// Who comes back to that field has still chosen it; elsewhere he has other plans.
void AIController::gameStartCallback() {
  frame = every(0.001, [this] { onTimer(the<TimerManager>().getDeltaTime()); });
  goOnAsBefore();
  if (const i64 before = the<UserDefaults>().getInteger(fieldKey())) chooseField(before == the<MainPlayData>().mapId ? before : 0);
}
/// Who hunted when he left hunts on, also from another device. A task waits for his touch.
void AIController::goOnAsBefore() {
  constexpr double often = 1;
  if (the<setController>().getValueByKey(SET_TYPE_HUNTS)) DelaySetAutoGJ({});
  looks = every(often, [this] { rememberHunt(); });
}
void AIController::rememberHunt() {
  const i64 hunts = tellHunt({}) != AI_STATA_NONE;
  if (auto& settings = the<setController>(); settings.getValueByKey(SET_TYPE_HUNTS) != hunts) settings.setSetValue(SET_TYPE_HUNTS, hunts);
}
/// Nobody is beaten to death at a window: who has lost half his life to monsters and does nothing about it fights back.
void AIController::onHurt(const Event::Hurt& e) {
  constexpr double patience = 3;
  const auto me = the<SceneController>().getMainPlayerVo(), attacker = the<SceneController>().getActorVo(e.attacker);
  if (!me || e.role_id != me->getId() || !attacker) return;
  assailant = {e.attacker, gameTime()};
  if (!isNoAI() || standing < patience || !attacker->isMonster()) return;
  if (me->getHp() * 2 < me->getMaxHp() && !ask(Ask::isInCaiji{})) setAIState(AI_STATA_KILLLMONSTER);
}

/// Whether the player has come to where the map's own way of fighting goes on.
bool AIController::isNeedAutoChangeToMapAIType(double dt) {
  auto& scene = the<SceneController>();
  if (scene.canNotMove()) return false;  // he is about to travel, and has something to do there
  const i64 type = scene.getMapAIType();
  const bool stands = !scene.getMainPlayerIsMoving();
  if (type == MAP_AI_TYPE_3 && stata == AI_STATA_KILLLMONSTER && stands) return true;
  if (type == MAP_AI_TYPE_4 && stands && !ask(Ask::isInCaiji{}) && (standByTime += dt) > longIdle) {
    dealTheAIChange(scene.getCurMapId(), true);
    standByTime = 0;
    return true;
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
    case MAP_AI_TYPE_0: return isEntry ? void() : setAIState(AI_STATA_KILLLMONSTER);
    case MAP_AI_TYPE_1: return setAIState(AI_STATA_ALL_MAP_HUNTER);
    case MAP_AI_TYPE_2: return setAIState(AI_STATA_KILLLMONSTER);
    case MAP_AI_TYPE_3: return isEntry ? void() : setAIState(AI_STATA_ALL_MAP_HUNTER);
    case MAP_AI_TYPE_4: return isEntry || free ? setAIState(AI_STATA_ALL_MAP_HUNTER) : void();
    default: return;
  }
}

void AIController::onMap(const Event::MapChange& e) {
  picking = staysHere = false, waited = lookedAway = 0;
  aiData.pick = 0, aiData.pickTarget = 0;
  const bool isBack = std::exchange(lastMap, e.mapId) == e.mapId;  // the line was lost, and he has gone nowhere
  if (stata == AI_STATA_TASK && !isBack && getTaskReqData(aiData.task_id).id / 10000 != e.mapId)
    leaveTask({});  // something else has led him here
  isInXinShouFB = isXinShouMap(e.mapId);
  if (later || (isBossLand(e.mapId) && isNoAI())) fightIn(timeToSetOut);  // who comes to a boss hunts there
  dealTheAIChange(e.mapId, true);
  if (stata == AI_STATA_ALL_MAP_HUNTER) the<AllMapHunter>().onEnter();  // each map has a tour of its own
}
/// A boss or an elite takes the hunter's attention; what the task asks for ends the way to it.
void AIController::onMonster(const Event::AddMonsterEntity& e) {
  const auto monster = the<SceneController>().getActorVo(e.role_id);
  if (!monster) return;
  if (stata == AI_STATA_TASK && aiData.step == TASK_STATA_ING && aiMonsterId && isAlike(aiMonsterId, monster->getConfigID())) {
    aiData.step = TASK_STATA_KILL;
    if (auto* me = the<SceneController>().getMainPlayerSo()) me->doIdle();
  }
  if (stata == AI_STATA_ALL_MAP_HUNTER && (monster->isBoss() || monster->isJinyin())) the<AllMapHunter>().resetTarget(e.role_id);
}

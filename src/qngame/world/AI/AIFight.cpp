#include "core/data/gamedata.h"
#include "core/path/math.h"
#include "core/ui/gamescene.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/common/setController.h"
#include "qngame/world/AI/AIController.h"
#include "qngame/world/AI/AIModel.h"
#include "qngame/world/AI/SkillChoice.h"
#include "qngame/world/AI/messages.h"
#include "qngame/world/Scene/DropController.h"
#include "qngame/world/Scene/SceneController.h"
#include "qngame/world/Scene/TargetController.h"
#include "qngame/world/Skill/SkillController.h"

constexpr bool hunts = true, fightsOne = false;  // for the second argument of SkillChoice::getSkillID()

/// The nearest monster of that kind; for kind 0, nobody.
static i64 findMonster(i64 kind) { return kind ? the<TargetController>().getNearestMonsterById(kind) : 0; }
/// Runs a step of a fight: picks up loot, then strikes. Returns true if there is nothing to do.
/// updatesHud: whether to update what the main screen shows about auto-battle.
/// only: the kind of monster to fight once the current target has fallen. 0: nobody else. No value: any enemy; the character also opens
/// treasures, and at the end goes over to the map's own way of fighting.
bool AIController::fight(double dt, bool updatesHud, std::optional<i64> only) {
  constexpr bool busy = false, nothingToDo = true;
  auto& scene = the<SceneController>();
  auto* me = scene.getMainPlayerSo();
  if (!me) return busy;
  if (isHavePick) {  // all drops are picked up before anything else, even before the player's next order
    _getDrop();
    return busy;
  }
  if (me->getStatesConsts() != States::Idle) return busy;
  if (updatesHud) showFight();
  if (me->doCommand()) return busy;
  if (waitForPick(dt)) return busy;
  i64 target = me->getTargetID();
  if (!the<TargetController>().checkIsMonsterCanAttack(target)) target = getAssailant();
  const bool lootComesFirst = isNeedPick || !target;  // usually, drops wait until the target has fallen; with isNeedPick, the target waits
  if (lootComesFirst && _getDrop()) return busy;
  if (!only && openTreasure()) return busy;
  if (digCorpse()) return busy;
  if (the<SkillController>().isPublicCd()) return busy;
  if (!target && !only && isNeedAutoChangeToMapAIType(dt)) {
    dealTheAIChange(scene.getCurMapId(), afterFight);
    return busy;
  }
  if (!target) target = only ? findMonster(*only) : findAnyEnemy();
  if (!target) return nothingToDo;
  if (the<GameScene>().isHeld()) return busy;  // a boss must not fall before the player has seen it
  if (const i64 skill = the<SkillChoice>().getSkillID(target, hunts)) scene.playerSkillAttack(skill, target);
  return busy;
}
/// The monster that is striking the player now, which matters more than loot; 0: none.
i64 AIController::getAssailant() const {
  constexpr double lately = 2;
  const bool strikes = gameTime() - assailant.struckAt < lately;
  return strikes && the<TargetController>().checkIsMonsterCanAttack(assailant.id) ? assailant.id : 0;
}

/// The nearest monster for the task, or else the nearest of any kind, or else the nearest copy of another player.
i64 AIController::findAnyEnemy() const {
  const auto& targets = the<TargetController>();
  if (aiMonsterId)
    if (const i64 monster = targets.getNearestMonsterById(aiMonsterId)) return monster;
  const i64 monster = targets.getNearestMonster();
  return monster ? monster : targets.getNearestMirror();
}

bool AIController::hasLostTarget() const {
  const auto& scene = the<SceneController>();
  const auto target = scene.getActorVo(scene.getMainPlayerTargetId());
  return !target || target->HavaStatuBit(STATUS_INVISIBLE) || !the<TargetController>().checkIsTargetCanAttack(*target);
}
/// The fight against a single enemy is over. Goes over to the state in aiData.then or, without one, to the map's own way of fighting. If
/// the map has none, the character only waits for the loot.
void AIController::leaveLostTarget(double dt) {
  auto& scene = the<SceneController>();
  auto* me = scene.getMainPlayerSo();
  const auto target = scene.getActorVo(me->getTargetID());
  const bool isInvisible = target && target->HavaStatuBit(STATUS_INVISIBLE);
  const bool fightsAsMapDemands = !aiData.then && isNeedAutoChangeToMapAIType(dt);  // dt: some maps count how long the player stands still
  if (isInvisible) me->setTargetID(0);  // an invisible enemy still lives, and would be struck again
  if (fightsAsMapDemands) return dealTheAIChange(scene.getCurMapId(), afterFight);
  constexpr double untilLootLies = 1;  // seconds from the last blow until the loot lies on the ground
  const AIStata next = aiData.then.value_or(AI_STATA_NONE);
  setAIState(next, {.pickWait = next == AI_STATA_NONE ? untilLootLies : 0});
}
/// Fights a single enemy.
void AIController::_killTarget(double dt) {
  auto& scene = the<SceneController>();
  auto* me = scene.getMainPlayerSo();
  if (!me || me->getStatesConsts() != States::Idle) return;
  if (hasLostTarget()) return leaveLostTarget(dt);
  if (me->doCommand()) return;
  if (the<GameScene>().isHeld()) return;  // the enemy must not fall before the player has seen it
  const i64 id = me->getTargetID();
  if (const i64 skill = the<SkillChoice>().getSkillID(id, fightsOne))
    scene.playerSkillAttack(skill, id);
  else
    setAIState(AI_STATA_NONE);
}

// ---- drops ----

constexpr double longestPick = 1, shortestPick = 0.2;  // seconds that the player stays at a drop

/// Counts down the time for which the fight waits for a drop. Returns true while it still waits. At the end, requests the drop from the
/// server if it still lies there.
bool AIController::waitForPick(double dt) {
  aiData.pickWait -= dt;
  if (aiData.pickWait > 0) return true;
  aiData.pickWait = 0;
  const i64 drop = std::exchange(aiData.pickTarget, 0);
  const auto& drops = the<DropController>();
  if (drops.getDropVoById(drop)) drops.getSelf(drop);
  return false;
}
/// Whether a pet or a privilege picks up the player's drops.
static bool hasAutoPickup() { return ask(Ask::isHaveActSCZLTeQuan{1}) || ask(Ask::isAutoPickupPetActive{}); }
/// Sends the player to the nearest drop; false if there is none, or the player can't walk now.
bool AIController::_getDrop() {
  const auto drop = the<DropController>().getDropVoById(the<TargetController>().getNearestDrop(BattleConsts::SERACH_TARGET_PIXELS));
  if (!drop) {
    isHavePick = isNeedPick = false;
    return false;
  }
  if (the<SceneController>().canNotMove()) return false;
  const bool isReservedForMe = double(drop->args_time) >= the<GameData>().getCurServerTime();
  const bool comesByItself = hasAutoPickup() && isReservedForMe;
  aiData.pickTarget = drop->id;
  // The player walks to every drop. If something interrupts the walk, the fight waits for the drop, but not for one that comes by itself.
  // After the walk, reachedDrop() says how long the player waits.
  constexpr double waitIfInterrupted = 0.5;  // seconds
  if (!comesByItself) aiData.pickWait = waitIfInterrupted;
  constexpr i64 thisMap = 0;
  the<SceneController>().mainPlayerMoveTo(thisMap, drop->at, [this](bool onSpot) { reachedDrop(onSpot); });
  picking = true;
  return true;
}
/// Picks up drops and digs corpses until nothing is left, and nothing new has appeared for a moment.
void AIController::collectLoot(double dt) {
  if (the<TargetController>().getNearestDrop(BattleConsts::SERACH_TARGET_PIXELS)) {
    _getDrop();
    return;
  }
  if (digCorpse()) return;
  if (waitForPick(dt)) return;
  setAIState(aiData.then.value_or(AI_STATA_NONE));
}
/// Waits for the drop that the player has reached. The step onto a drop takes it; a player who already stood there (onSpot) requests it.
void AIController::reachedDrop(bool onSpot) {
  const i64 drop = aiData.pickTarget;
  auto& drops = the<DropController>();
  if (!drops.getDropVoById(drop)) return;
  drops.setGet(drop);
  aiData.pickWait = longestPick;
  if (onSpot) drops.getSelf(drop);
}
/// Goes on once the drop that the player wants has been picked up or has disappeared.
void AIController::onDropRemoved(const Event::DropRemoved& e) {
  if (!aiData.pickTarget || e.drop != aiData.pickTarget) return;
  aiData.pickTarget = 0;
  const bool isLostToAnother = e.taker && e.taker != the<MainPlayData>().playerId;
  if (isLostToAnother) {
    aiData.pickWait = 0;  // the fight goes on at once
    if (auto* me = the<SceneController>().getMainPlayerSo()) me->doIdle();
    return;
  }
  // The player stays at a drop for shortestPick in all. On arrival, reachedDrop() has set pickWait to longestPick, and it has counted down
  // since. Before the arrival, pickWait is so low that the result is below 0, and the player doesn't stay at all.
  const double sinceArrival = std::max(0.0, longestPick - aiData.pickWait);
  aiData.pickWait = shortestPick - sinceArrival;
  const bool isWalkingThere = picking;
  if (!isWalkingThere) return;
  const bool isStruck = getAssailant() != 0;
  if (!isStruck && _getDrop()) return;  // _getDrop() has sent the player on to the next drop, without a halt
  if (auto* me = the<SceneController>().getMainPlayerSo()) me->stopMovePathAndNoIdle();
}

// ---- corpses and things to gather ----

/// Digs a corpse. Returns false if there is none, and true even while the player has to wait for it: the fight goes on afterwards.
bool AIController::digCorpse() {
  constexpr double patience = 3;  // seconds to wait for the server's answer
  const i64 corpse = the<AIModel>().getBoss();
  if (!corpse) return false;
  auto* so = the<SceneController>().getActorSo(corpse);
  const bool isAnswerAwaited = nextAsk > gameTime();
  if (!so || isAnswerAwaited) return true;
  if (the<MainPlayData>().setAndGetMainPlayerDigTimes() > 0) {
    nextAsk = gameTime() + patience;
    so->doWaJue();
  } else {
    the<AIModel>().deleteBoss(corpse);  // the player can't dig any more today
  }
  return true;
}
/// In a vault, opens the boxes if the player has chosen that in the settings. Returns false if there is nothing to open.
bool AIController::openTreasure() {
  constexpr i64 goldVault = 444, silverVault = 445;
  const i64 map = the<SceneController>().getCurMapId();
  if (map != goldVault && map != silverVault) return false;
  if (the<setController>().getValueByKey(SET_TYPE_SET_VIEW_SQ_TREASURE) != 1) return false;
  for (const i64 box : {4440001, 4450001, 4440002, 4450002}) {  // the free box of each vault comes before its other ones
    if (the<SceneController>().getInteractiveByConfigId(box)) {
      _caiji(box);  // goes there and opens it
      return true;
    }
  }
  return false;
}
/// Sends the player to the nearest thing of that kind, and begins to gather it. With 0, gathers anything in view, and goes back to the
/// fight when there is nothing.
void AIController::_caiji(i64 config) {
  auto& scene = the<SceneController>();
  const auto* me = scene.getMainPlayerSo();
  const double now = gameTime();
  if (!me || me->getStatesConsts() != States::Idle || nextAsk > now || ask(Ask::isInCaiji{})) return;
  const auto thing = scene.getInteractiveByConfigId(config);
  if (!thing) {
    if (!config) setAIState(AI_STATA_KILLLMONSTER);
    return;
  }
  if (!thing->isCanCaiJi()) return setAIState(AI_STATA_NONE);
  const SceneController::WhenDone nothing;  // nothing to do on arrival: the next step of auto-battle begins to gather
  if (!Math::isInDistance(me->getGridPos(), thing->getGridPos(), thing->getRange()))
    return scene.mainPlayerGoBeside(scene.getCurMapId(), thing->getGridPos(), nothing, thing->getRange());
  constexpr double patience = 1;  // seconds to wait for the server's answer
  nextAsk = now + patience;
  constexpr i64 unused = 0;
  send<c2s::active_mapinteractive>(thing->getInteractiveId(), unused);
}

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

/// Runs a step of a fight: picks up loot, then strikes. Returns true if there is nothing to do.
/// updatesHud: whether to update what the main screen shows about auto-battle.
/// only: the kind of monster to fight once the current target has fallen. 0: nobody else. No value: any enemy; the character also opens
/// treasures, and at the end goes over to the map's own way of fighting.
bool AIController::fight(double dt, bool updatesHud, std::optional<i64> only) {
  auto& scene = the<SceneController>();
  auto* me = scene.getMainPlayerSo();
  if (!me) return false;
  if (isHavePick) {
    _getDrop();
    return false;
  }
  if (me->getStatesConsts() != States::Idle) return false;
  if (updatesHud) showFight();
  if (me->doCommand()) return false;
  if (waitForPick(dt)) return false;
  i64 target = me->getTargetID();
  if (!the<TargetController>().checkIsMonsterCanAttack(target)) target = getAssailant();
  const bool lootComesFirst = isNeedPick || !target;
  if (lootComesFirst && _getDrop()) return false;
  if (!only && openTreasure()) return false;
  if (digCorpse()) return false;
  if (the<SkillController>().isPublicCd()) return false;
  if (!target && !only && isNeedAutoChangeToMapAIType(dt)) {
    dealTheAIChange(scene.getCurMapId(), afterOrder);
    return false;
  }
  if (!target) target = findTarget(only);
  if (!target) return true;
  if (the<GameScene>().isHeld()) return false;  // a boss must not fall before the player has seen it
  if (const i64 skill = the<SkillChoice>().getSkillID(target, hunts)) scene.playerSkillAttack(skill, target);
  return false;
}
/// The monster that is striking the player now, which matters more than loot; 0: none.
i64 AIController::getAssailant() const {
  constexpr double lately = 2;
  const bool strikes = gameTime() - assailant.struckAt < lately;
  return strikes && the<TargetController>().checkIsMonsterCanAttack(assailant.id) ? assailant.id : 0;
}
/// Chooses the next enemy: the nearest monster for the task, then the nearest of any kind, then the nearest copy of another player.
/// `only` limits the choice as in fight().
i64 AIController::findTarget(std::optional<i64> only) const {
  const auto& targets = the<TargetController>();
  if (only) return *only ? targets.getNearestMonsterById(*only) : 0;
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
/// Fights a single enemy. Afterwards goes over to the state in aiData.then or, without one, to the map's own way of fighting.
void AIController::_killTarget(double dt) {
  auto& scene = the<SceneController>();
  auto* me = scene.getMainPlayerSo();
  if (!me || me->getStatesConsts() != States::Idle) return;
  if (hasLostTarget()) {
    constexpr double lastBlow = 1;  // seconds until the loot of the last enemy lies on the ground
    const auto target = scene.getActorVo(me->getTargetID());
    const bool isHidden = target && target->HavaStatuBit(STATUS_INVISIBLE);
    const bool mapGoesOn = !aiData.then && isNeedAutoChangeToMapAIType(dt);
    if (isHidden) me->setTargetID(0);
    if (mapGoesOn) return dealTheAIChange(scene.getCurMapId(), afterOrder);
    const AIStata next = aiData.then.value_or(AI_STATA_NONE);
    return setAIState(next, {.pickWait = next == AI_STATA_NONE ? lastBlow : 0});
  }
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
  const bool isReserved = double(drop->args_time) >= the<GameData>().getCurServerTime();
  const bool comesByItself = hasAutoPickup() && isReserved;
  aiData.pickTarget = drop->id;
  if (!comesByItself) aiData.pickWait = 0.5;  // seconds to wait if the walk is interrupted; reachedDrop() sets the usual time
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
/// When the drop that the player wants has been picked up or has disappeared, sends the player on to the next one without a halt, unless an
/// enemy strikes them. If another player has taken the drop, the player stops, and the fight goes on at once.
void AIController::onDropRemoved(const Event::DropRemoved& e) {
  if (!aiData.pickTarget || e.drop != aiData.pickTarget) return;
  aiData.pickTarget = 0;
  if (e.taker && e.taker != the<MainPlayData>().playerId) {
    aiData.pickWait = 0;
    if (auto* me = the<SceneController>().getMainPlayerSo()) me->doIdle();
    return;
  }
  // a drop that came by itself, or on the way, counts as if the player had stayed there long enough
  const double stayed = std::max(0.0, longestPick - aiData.pickWait);
  aiData.pickWait = shortestPick - stayed;
  if (!picking) return;
  const bool goesToNext = !getAssailant() && _getDrop();
  if (goesToNext) return;
  if (auto* me = the<SceneController>().getMainPlayerSo()) me->stopMovePathAndNoIdle();
}

// ---- corpses and things to gather ----

/// Digs a corpse; false if there is none.
bool AIController::digCorpse() {
  constexpr double patience = 3;  // seconds to wait for the server's answer
  const i64 corpse = the<AIModel>().getBoss();
  auto* so = the<SceneController>().getActorSo(corpse);
  if (!so || nextAsk > gameTime()) return corpse != 0;
  if (the<MainPlayData>().setAndGetMainPlayerDigTimes() > 0) {
    nextAsk = gameTime() + patience;
    so->doWaJue();
  } else {
    the<AIModel>().deleteBoss(corpse);
  }
  return corpse != 0;
}
/// In a vault, opens the boxes if the player has chosen that in the settings. Returns false if there is nothing to open.
bool AIController::openTreasure() {
  constexpr i64 goldVault = 444, silverVault = 445;
  const i64 map = the<SceneController>().getCurMapId();
  if (map != goldVault && map != silverVault) return false;
  if (the<setController>().getValueByKey(SET_TYPE_SET_VIEW_SQ_TREASURE) != 1) return false;
  for (const i64 box : {4440001, 4450001, 4440002, 4450002}) {
    if (the<SceneController>().getInteractiveByConfigId(box)) {
      _caiji(box);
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

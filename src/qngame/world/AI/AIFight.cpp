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

/// Without `only`, runs a complete step of a fight. With `only`, fights the current target, or else the nearest monster of that kind. If
/// `only` is 0, it looks for no other target.
bool AIController::fight(double dt, bool notModifyState, std::optional<i64> only) {
  auto& scene = the<SceneController>();
  auto* me = scene.getMainPlayerSo();
  if (!me) return false;
  if (isHavePick) {
    _getDrop();
    return false;
  }
  if (me->getStatesConsts() != States::Idle) return false;
  if (!notModifyState) showFight();
  if (me->doCommand() || waitsForPick(dt)) return false;
  i64 target = me->getTargetID();
  if (!the<TargetController>().checkIsMonsterCanAttack(target)) target = getAssailant();
  if ((isNeedPick || !target) && _getDrop()) return false;
  if (!only && openTreasure()) return false;
  if (digCorpse() || the<SkillController>().isPublicCd()) return false;
  if (!target && !only && isNeedAutoChangeToMapAIType(dt)) {
    dealTheAIChange(scene.getCurMapId(), false);
    return false;
  }
  if (!target) target = findTarget(only);
  if (!target) return true;
  if (the<GameScene>().isHeld()) return false;  // a boss must not fall before the player has seen it
  if (const i64 skill = the<SkillChoice>().getSkillID(target, true)) scene.playerSkillAttack(skill, target);
  return false;
}
/// The monster that is striking the player now, which matters more than loot; 0: none.
i64 AIController::getAssailant() const {
  constexpr double lately = 2;
  const bool strikes = gameTime() - assailant.struckAt < lately;
  return strikes && the<TargetController>().checkIsMonsterCanAttack(assailant.id) ? assailant.id : 0;
}
i64 AIController::findTarget(std::optional<i64> only) const {
  const auto& targets = the<TargetController>();
  if (only) return *only ? targets.getNearestMonsterById(*only) : 0;
  if (aiMonsterId)
    if (const i64 monster = targets.getNearestMonsterById(aiMonsterId)) return monster;
  const i64 monster = targets.getNearestMonster();
  return monster ? monster : targets.getNearestMirror();
}

void AIController::_killTarget(double dt) {
  auto& scene = the<SceneController>();
  auto* me = scene.getMainPlayerSo();
  if (!me || me->getStatesConsts() != States::Idle) return;
  const auto target = scene.getActorVo(me->getTargetID());
  if (!target || target->HavaStatuBit(STATUS_INVISIBLE) || !the<TargetController>().checkIsTargetCanAttack(*target)) {
    constexpr double lastBlow = 1;  // seconds until the loot of the last enemy lies on the ground
    const bool mapGoesOn = !aiData.then && isNeedAutoChangeToMapAIType(dt);
    if (target && target->HavaStatuBit(STATUS_INVISIBLE)) me->setTargetID(0);
    if (mapGoesOn) return dealTheAIChange(scene.getCurMapId(), false);
    const AIStata next = aiData.then.value_or(AI_STATA_NONE);
    return setAIState(next, {.pick = next == AI_STATA_NONE ? lastBlow : 0});
  }
  if (me->doCommand() || the<GameScene>().isHeld()) return;
  const i64 id = me->getTargetID();
  if (const i64 skill = the<SkillChoice>().getSkillID(id, false))
    scene.playerSkillAttack(skill, id);
  else
    setAIState(AI_STATA_NONE);
}

// ---- drops ----

/// Waits a moment for the drop that the player has reached. If it still lies there after that, requests it from the server.
bool AIController::waitsForPick(double dt) {
  aiData.pick -= dt;
  if (aiData.pick > 0) return true;
  aiData.pick = 0;
  if (const i64 drop = std::exchange(aiData.pickTarget, 0); the<DropController>().getDropVoById(drop)) the<DropController>().getSelf(drop);
  return false;
}
static bool hasAutoPickup() { return ask(Ask::isHaveActSCZLTeQuan{1}) || ask(Ask::isAutoPickupPetActive{}); }
/// Sends the player to the nearest drop; false if there is none.
bool AIController::_getDrop() {
  const auto drop = the<DropController>().getDropVoById(the<TargetController>().getNearestDrop(BattleConsts::SERACH_TARGET_PIXELS));
  if (!drop) {
    isHavePick = isNeedPick = false;
    return false;
  }
  if (the<SceneController>().canNotMove()) return false;
  const bool comesByItself = hasAutoPickup() && double(drop->args_time) >= the<GameData>().getCurServerTime();
  aiData.pickTarget = drop->id;
  if (!comesByItself) aiData.pick = 0.5;
  the<SceneController>().mainPlayerMoveTo(0, drop->at, [this](bool onSpot) { onDrop(onSpot); });
  picking = true;
  return true;
}
/// Picks up drops and digs corpses until nothing is left, and nothing new has appeared for a moment.
void AIController::gather(double dt) {
  if (the<TargetController>().getNearestDrop(BattleConsts::SERACH_TARGET_PIXELS))
    _getDrop();
  else if (!digCorpse() && !waitsForPick(dt))
    setAIState(aiData.then.value_or(AI_STATA_NONE));
}
void AIController::onDrop(bool onSpot) {
  const i64 drop = aiData.pickTarget;
  if (!the<DropController>().getDropVoById(drop)) return;
  the<DropController>().setGet(drop);
  aiData.pick = 1;
  if (onSpot) the<DropController>().getSelf(drop);
}
/// Sends the player on to the next drop without a halt when one has been picked up or is gone. After the last drop, the fight continues
/// after a moment, or at once if another player has taken it.
void AIController::onDropRemoved(const Event::DropRemoved& e) {
  if (!aiData.pickTarget || e.drop != aiData.pickTarget) return;
  aiData.pickTarget = 0;
  if (!e.taker || e.taker == the<MainPlayData>().playerId) {
    aiData.pick = 0.2 - std::max(0.0, 1 - aiData.pick);
    if (!picking || (!getAssailant() && _getDrop())) return;
    if (auto* me = the<SceneController>().getMainPlayerSo()) me->stopMovePathAndNoIdle();
    return;
  }
  aiData.pick = 0;
  if (auto* me = the<SceneController>().getMainPlayerSo()) me->doIdle();
}

// ---- corpses and things to gather ----

/// Digs a corpse; false if there is none.
bool AIController::digCorpse() {
  const i64 corpse = the<AIModel>().getBoss();
  if (auto* so = the<SceneController>().getActorSo(corpse)) {
    constexpr double patience = 3;  // seconds to wait for the server's answer
    if (nextAsk > gameTime()) return corpse;
    if (the<MainPlayData>().setAndGetMainPlayerDigTimes() > 0) {
      nextAsk = gameTime() + patience;
      so->doWaJue();
    } else {
      the<AIModel>().deleteBoss(corpse);
    }
  }
  return corpse;
}
bool AIController::openTreasure() {
  const i64 map = the<SceneController>().getCurMapId();
  if ((map != 444 && map != 445) || the<setController>().getValueByKey(SET_TYPE_SET_VIEW_SQ_TREASURE) != 1) { return false; }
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
  if (!thing) return config ? void() : setAIState(AI_STATA_KILLLMONSTER);
  if (!thing->isCanCaiJi()) return setAIState(AI_STATA_NONE);
  if (!Math::isInDistance(me->getGridPos(), thing->getGridPos(), thing->getRange()))
    return scene.mainPlayerGoBeside(scene.getCurMapId(), thing->getGridPos(), {}, thing->getRange());
  nextAsk = now + 1;
  send<c2s::active_mapinteractive>(thing->getInteractiveId(), i64(0));
}

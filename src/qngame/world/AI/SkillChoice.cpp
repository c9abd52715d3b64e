#include "qngame/world/AI/SkillChoice.h"

#include "core/account/connection.h"
#include "core/path/math.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/SkillData.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/common/setController.h"
#include "qngame/world/AI/AIModel.h"
#include "qngame/world/AI/messages.h"
#include "qngame/world/Scene/MapUtil.h"
#include "qngame/world/Scene/SceneController.h"
#include "qngame/world/Scene/TargetController.h"
#include "qngame/world/Skill/SkillController.h"

static const Service<SkillChoice> service{Life::Game, 151};

SkillChoice::SkillChoice() { listen<&SkillChoice::onFrame>(); }

static bool isReady(i64 skill) {
  const auto known = the<SkillController>().getSkillInfo(skill);
  return known && !known->getIsCd();
}
static bool isSwitchedOn(i64 skill) { return the<SkillController>().isStatus(skill); }
/// Whether auto-battle may cast the skill now: it is ready, the player hasn't switched it off, and it is one for auto-battle.
bool SkillChoice::usable(i64 skill) { return isReady(skill) && isSwitchedOn(skill) && isForAutoBattle(the<MainPlayData>().job, skill); }

/// The legend skill is a blow that the player and the hero strike together.
bool SkillChoice::isLegendSkillAvailable() {
  const bool isHeroOut = the<MainHeroData>().is_fight == 1;
  return !the<SceneController>().getSceneInfo().noAngerMagic && isHeroOut && the<SkillController>().getSkillInfo(getTheLegendSkillId());
}
bool SkillChoice::canUseLegendSkill() { return isLegendSkillAvailable() && the<MainPlayData>().anger >= 100; }
/// The skill that the player has pressed during auto-battle, if it is ready. It is returned again until it has been cast: on the way to an
/// enemy, the next blow is chosen several times. A press that has waited too long is forgotten here.
i64 SkillChoice::pressedSkill() {
  const auto known = the<SkillController>().getSkillInfo(next.skill);
  const bool isOver = !known || next.until <= gameTime() || known->readyAt != next.readyAt;
  if (isOver) {
    next = {};
    return 0;
  }
  return known->getIsCd() ? 0 : next.skill;
}
void SkillChoice::setNextSkillId(i64 id, double patience) {
  // A combined blow that has waited too long still keeps its place until the next skill is chosen: only then does pressedSkill() forget it.
  const bool hasOverdueBlow = next.skill == getTheLegendSkillId() && next.until < gameTime();
  if (hasOverdueBlow && id != next.skill) return;
  const auto known = the<SkillController>().getSkillInfo(id);
  next = {id, gameTime() + patience, known ? known->readyAt : 0};
}

/// Chooses the skill for the next blow. Besides, casts the fire skill if it had to wait until the last blow ended.
i64 SkillChoice::getSkillID(i64 targetId, bool hunts) {
  if (needUseFIRE) keepUpShieldOrFire();
  if (the<setController>().isAutoReleaseLJ() && canUseLegendSkill()) return getTheLegendSkillId();
  if (const i64 pressed = pressedSkill()) return pressed;
  const auto* me = the<SceneController>().getMainPlayerSo();
  const auto target = the<SceneController>().getActorVo(targetId);
  if (!me || !target) return 0;
  const Fight fight{*me, *target, hunts};
  switch (the<MainPlayData>().job) {
    case Warrior: return ofWarrior(fight);
    case Mage: return ofMage(fight);
    case Taoist: return ofTaoist(fight);
    default: return MAGIC_NORMALATTACK;
  }
}
i64 SkillChoice::ofWarrior(const Fight& f) {
  for (const i64 skill : {MAGICWARRIOR_QLS, MAGICWARRIOR_CDD, MAGICWARRIOR_SBYS})
    if (usable(skill)) return skill;
  if (f.me.HavaStatuBit(STATUS_FIRESWORD)) return MAGIC_NORMALATTACK;  // the fire makes a plain blow strong
  if (usable(MAGICWARRIOR_ZHURI)) return MAGICWARRIOR_ZHURI;
  if (f.target.isPlayerType() && usable(MAGICWARRIOR_LINE)) return MAGICWARRIOR_LINE;
  if (usable(MAGICWARRIOR_FAN)) return getBYOrCS(f);  // a sweep or a thrust
  return MAGICWARRIOR_LINE;                           // even if it is switched off: the character has to strike
}
/// Sweep or thrust, whichever hits more enemies. Bosses, and enemies who aren't beside the player, always get the thrust.
i64 SkillChoice::getBYOrCS(const Fight& f) {
  const MapPoint me = f.me.getPosition();
  const MapPoint target = f.target.getPosition();
  if (!Math::isOneGrid(me, target) || f.target.isBoss()) return MAGICWARRIOR_LINE;
  Direction direction = Math::getDirectionByPoint(me, target);
  if (direction == DIRECTION_NIL) direction = f.me.getDirStateConst();
  const auto& targets = the<TargetController>();
  return targets.getBanYueNum(direction, me) > targets.getCiShaNum(direction, target) ? MAGICWARRIOR_FAN : MAGICWARRIOR_LINE;
}
i64 SkillChoice::ofMage(const Fight& f) {
  const bool hasShield = f.me.HavaStatuBit(STATUS_DAMAGE_DEC);
  if (!hasShield && usable(MAGICMAGA_SKYDUN)) return MAGICMAGA_SKYDUN;
  for (const i64 skill : {MAGICMAGA_LXHY, MAGICMAGA_SLP, MAGICMAGA_HBZ})  // meteors, a fire bolt, an ice spike
    if (usable(skill)) return skill;
  if (f.hunts && canBurn(f)) return MAGICMAGA_FIRE_WALL;
  if (f.hunts && canFreezeCrowd(f)) return MAGICMAGA_DYLG;
  return MAGICMAGA_THUNDER;
}
/// Whether the fire wall can be cast on the enemy's cell, and doesn't burn there yet.
bool SkillChoice::canBurn(const Fight& f) {
  constexpr i64 reach = 6;  // cells
  const auto& scene = the<SceneController>();
  if (scene.getSceneInfo().noTrapBlock || !usable(MAGICMAGA_FIRE_WALL)) return false;
  const MapPoint target = f.target.getPosition();
  const bool isBurning = the<AIModel>().havaTrap(MapUtil::getGridByPixel(scene.getCurMapId(), target));
  return !isBurning && Math::isInDistance(f.me.getPosition(), target, reach);
}
/// Whether the ice storm, which strikes everybody around the player, would hit enough monsters.
bool SkillChoice::canFreezeCrowd(const Fight& f) {
  constexpr i64 closeToTarget = 2;  // cells
  constexpr i64 stormSize = 3;      // cells that the storm covers in each direction, with the player in the middle
  constexpr i64 crowd = 3;          // monsters
  const MapPoint me = f.me.getPosition();
  if (!usable(MAGICMAGA_DYLG) || !Math::isInDistance(me, f.target.getPosition(), closeToTarget)) return false;
  constexpr double width = stormSize * BattleConsts::GRID_LENGTH_W;
  constexpr double height = stormSize * BattleConsts::GRID_LENGTH_H;
  return the<TargetController>().getMonsterInRange({me.x - width / 2, me.y - height / 2, width, height}) >= crowd;
}
bool SkillChoice::isCanAutoZH() { return the<HudController>().getSummonState() != SUMMON_STATE_SLEEP; }
i64 SkillChoice::ofTaoist(const Fight& f) {
  if (usable(MAGICPRIST_QDS) && !f.target.HavaStatuBit(STATUS_POISON)) return MAGICPRIST_QDS;
  for (const i64 skill : {MAGICPRIST_SXS, MAGICPRIST_WJZQ})
    if (usable(skill)) return skill;
  if (f.hunts && isCanAutoZH()) {  // summons the dog and the moon spirit again if they have fallen
    if (usable(MAGICPRIST_ZHSS) && !the<AIModel>().havaDSSummon()) return MAGICPRIST_ZHSS;
    if (usable(MAGA_YUELING) && !the<AIModel>().havaSummon(SUMMON_TYPE2)) return MAGA_YUELING;
  }
  return MAGICPRIST_HF;
}

// ---- skills without a target ----

void SkillChoice::onFrame(const Event::SceneFrame& e) {
  constexpr double pause = 0.5;
  alwaysTime -= e.delta;
  if (alwaysTime > 0) return;
  alwaysTime = pause;
  needUseFIRE = false;  // keepUpShieldOrFire() decides anew
  if (!the<Connection>().isConnected()) return;
  useShenQiSkill(pause);
  keepUpShieldOrFire();
}
i64 SkillChoice::getAlwaysSkillId() {
  const auto own = getAutoReleaseDataById(the<MainPlayData>().job);
  const auto always = std::ranges::find(own, 1, &SkillAutoReleaseData::always);
  return always == own.end() ? 0 : always->magic_type;
}
void SkillChoice::keepUpShieldOrFire() {
  auto& scene = the<SceneController>();
  auto* me = scene.getMainPlayerSo();
  const i64 skill = getAlwaysSkillId();
  if (!me || me->isDie()) return;
  if (!skill || !isReady(skill) || !isSwitchedOn(skill) || ask(Ask::isInCaiji{})) return;
  if (skill == MAGICMAGA_SKYDUN) {
    if (me->HavaStatuBit(STATUS_DAMAGE_DEC)) return;
    me->userMFD(skill);
  } else if (skill == MAGICWARRIOR_FIRE) {
    needUseFIRE = me->isAttState();
    if (needUseFIRE) return;  // getSkillID() casts it after the present blow
    scene.sendAttack(MapUtil::getGridByPixel(scene.getCurMapId(), me->getPosition()), skill);
  } else {
    return;
  }
  the<SkillController>().setCd(skill, double(getSkillData(skill)->cd_ms) / 1000);  // so that it is cast only once
}
/// Lets the artefact strike the player's target every few seconds. untilNextCall: seconds from this call to the next one.
void SkillChoice::useShenQiSkill(double untilNextCall) {
  constexpr double rest = 5;
  const auto* me = the<SceneController>().getMainPlayerSo();
  if (!me || !me->getShenQiType()) return;
  if (shenQiRest > 0) {
    shenQiRest -= untilNextCall;
    return;
  }
  if (me->getRideState() || !me->getTargetID()) return;
  send<c2s::use_lq_magic>(me->getTargetID(), MAGIC_SHENQI);
  shenQiRest = rest - untilNextCall;
}

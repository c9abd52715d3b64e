#include "qngame/screen/Enemies/PkController.h"

#include "core/ui/view.h"
#include "qngame/dungeons/BossReward/BossRewardController.h"
#include "qngame/dungeons/BossSystem/BossMaps.h"
#include "qngame/screen/NoviceGuide/NoviceController.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/leaving.h"
#include "qngame/world/NpcView/constData/NpcViewConst.h"
#include "qngame/world/Scene/SceneController.h"
#include "qngame/world/Scene/TargetController.h"

static const Controller<PkController> controller{191};
static constexpr std::string_view list = "pkListView";

std::string_view PkConst::MODE_NAME(i64 mode) {
  constexpr std::string_view names[] = {"和平", "自由", "善恶", "队伍", "行会", "阵营", "本服"};
  return mode >= 0 && mode < PK_MODE_END ? names[mode] : "";
}

PkController::PkController() {
  receive<&PkController::update_fighting>();
  listen<&PkController::onMap, &PkController::onHurt, &PkController::onTarget, &PkController::onKilled, &PkController::onPlayer>();
}
bool PkController::isShowPk() const { return the<ViewManager>().getOpenedUI(list); }
void PkController::openPkListView() {
  if (!isShowPk()) open(Open::pkListView{});
}

// ---- the map ----

static bool isBountyMap(i64 map) {
  const auto row = getMapDataByMapId(map);
  return row && row->is_reward_map == 1;
}
static bool isOf(i64 map, std::initializer_list<BossType> kinds) {
  const auto row = getMapDataByMapId(map);
  return row && std::ranges::find(kinds, row->kind()) != kinds.end();
}
bool PkController::isNeedShowPkList() const {
  constexpr i64 arena = 710;
  const i64 map = the<MainPlayData>().mapId;
  if (map == arena || map == NpcViewConst::passionMap || isOf(map, {SHEN_YUAN_BOSS, JJBOSS})) return true;
  return isBountyMap(map) && the<BossRewardController>().getCurRewardTaskId();
}
PkConst::ViewType PkController::getPkListViewType() const {
  const i64 map = the<MainPlayData>().mapId;
  return isBountyMap(map) || isOf(map, {YWBOSS}) ? PkConst::NORMAL : PkConst::SPECIAL;
}
bool PkController::needShowRobotTipMap() const { return !isActivityMap(the<MainPlayData>().mapId); }
/// Whether this is a war or an arena: maps where pets can't come along.
static bool isContest() { return the<SceneController>().getSceneInfo().noPet; }
void PkController::onMap(const Event::MapChange&) {
  warned.engaged.stop();
  warned.calm.stop();  // the attacker is no longer in sight
  the<HudController>().setPkBtnFlashEffect(false);
  the<HudController>().setEngaged(isContest());
  if (isNeedShowPkList())
    openPkListView();
  else
    the<ViewManager>().close(list);
}

// ---- whom the player may attack ----

bool PkController::checkPlayerCanPk(i64 id) const {
  const auto actor = the<SceneController>().getActorVo(id);
  return actor && !actor->isMainPlayerType() && the<TargetController>().checkIsTargetCanAttack(*actor);
}
List PkController::getPrey(ActorKind kind) const {
  const auto& scene = the<SceneController>();
  if (scene.isInSafeArea() || the<MainPlayData>().pkMode == PK_MODE_PEACE) return {};
  List prey;
  for (auto* actor : scene.getActors(kind))
    if (checkPlayerCanPk(actor->getId())) prey.push_back(actor->getId());
  for (auto* mirror : scene.getAllMirrorVo()) {
    const ActorKind mirrored = mirror->getMirrorType() == ACTOR_HERO ? ACTOR_HERO : ACTOR_PLAYER;
    if (mirrored == kind && checkPlayerCanPk(mirror->getId())) prey.push_back(mirror->getId());
  }
  return prey;
}
List PkController::getPlayerData() const { return getPrey(ACTOR_PLAYER); }
List PkController::getHeroData() const { return getPrey(ACTOR_HERO); }
bool PkController::checkIsAttack(i64 id) const {
  const auto me = the<SceneController>().getMainPlayerVo();
  return me && std::ranges::find(me->getAttrackList(), id) != me->getAttrackList().end();
}

// ---- the warning ----

static constexpr double untilPeace = 5;  // seconds after the last blow
/// Notes that the player fights a boss or other people. Until `seconds` have passed, the main screen holds back popups that can wait; in a
/// contest, until its end.
void PkController::engage(double seconds) {
  the<HudController>().setEngaged(true);
  warned.engaged = after(seconds, [] { the<HudController>().setEngaged(isContest()); });
}
static bool isOwn(const ActorVo& actor) { return actor.isMainPlayerType() || actor.isMine(); }
/// A player who turns to a boss is about to fight: a popup that came now would have to close at the first blow.
void PkController::onTarget(const Event::MainPlayerTargetChange& e) {
  constexpr double onTheWay = 10;
  const auto target = the<SceneController>().getActorVo(e.role_id);
  if (target && target->isBoss() && !target->isDie()) engage(onTheWay);
}
void PkController::onKilled(const Event::Killed& e) {
  const auto victim = the<SceneController>().getActorVo(e.role_id);
  constexpr double fallIsSeen = 3;  // seconds without popups, in which the player sees the boss fall, and its loot
  if (victim && victim->isBoss() && !warned.fights) engage(fallIsSeen);
}
void PkController::onHurt(const Event::Hurt& e) {
  const auto& scene = the<SceneController>();
  const auto attacker = scene.getActorVo(e.attacker), victim = scene.getActorVo(e.role_id);
  if (!attacker || !victim) return;
  const bool isBossFight = isOwn(*attacker) != isOwn(*victim) && (attacker->isBoss() || victim->isBoss());
  if (isBossFight) engage(untilPeace);
  if (e.type == DAMAGE_HEAL || !(victim->isMainPlayerType() || victim->isMainHero())) return;
  if (attacker->isMainPlayerType() || attacker->isMainHero()) return;
  const bool isPerson = attacker->isPlayerType() || attacker->isHero() || (attacker->isMirror() && needShowRobotTipMap());
  if (!isPerson) return;
  constexpr double overAfter = 30;
  warned.calm = after(overAfter, [this] { calmDown(); });
  const double now = gameTime();
  if (now > warned.nextOpenTime) open(Open::pkListView{PK_PAGE_PLAYER});
  if (now < warned.nextAttackTime) return;
  warned.nextAttackTime = now + PkConst::TIP_SPACE;
  warned.beAttack = true;
  warn(*attacker);
}
void PkController::warn(const ActorVo& attacker) {
  const bool canStrikeBack = the<TargetController>().checkIsTargetCanAttack(attacker);
  the<HudController>().setPkBtnFlashEffect(!canStrikeBack);
  the<TipController>().showTip(canStrikeBack ? "您正受到其他玩家攻击" : "您正遭受攻击，切换PK模式可进行反击！");
  auto& guide = the<NoviceController>();
  if (canStrikeBack || the<ViewManager>().isReading() || guide.hasGuide(NoviceConst::guide_pk)) return;
  guide.markNovice(NoviceConst::guide_pk);
  open(Open::pkGuide{});
}
/// The attacker is gone: the button no longer calls the player to strike back, and the list closes if only the attack had opened it.
void PkController::calmDown() {
  the<HudController>().setPkBtnFlashEffect(false);
  if (!isNeedShowPkList() && getPlayerData().empty() && getHeroData().empty()) the<ViewManager>().close(list);
}
void PkController::setAttackTimeSpace() {
  if (std::exchange(warned.beAttack, false)) warned.nextAttackTime += PkConst::TIP_COUNT_SPACE;
}
void PkController::setOpenTimeSpace() { warned.nextOpenTime = gameTime() + PkConst::TIP_OPEN_SPACE; }

void PkController::update_fighting(const s2c::update_fighting&) {
  engage(untilPeace);
  constexpr double lasts = 10;
  warned.peace = after(lasts, [this] {
    warned.fights = false;
    dispatch(Event::HudChange{});
  });
  if (!std::exchange(warned.fights, true)) dispatch(Event::HudChange{});
}
void PkController::onPlayer(const Event::PlayerDataUpdate& e) {
  if (e.key == ROLEATTRIB_PK_MODE) the<HudController>().setPkBtnFlashEffect(false);
}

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
  receive<&PkController::update_fighting, &PkController::show_damage>();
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
static bool hasBossesOf(i64 map, std::initializer_list<BossType> kinds) {
  const auto row = getMapDataByMapId(map);
  return row && std::ranges::find(kinds, row->kind()) != kinds.end();
}
bool PkController::isNeedShowPkList() const {
  constexpr i64 arena = 710;
  const i64 map = the<MainPlayData>().mapId;
  if (map == arena || map == NpcViewConst::passionMap || hasBossesOf(map, {SHEN_YUAN_BOSS, JJBOSS})) return true;
  return isBountyMap(map) && the<BossRewardController>().getCurRewardTaskId();
}
PkConst::ViewType PkController::getPkListViewType() const {
  const i64 map = the<MainPlayData>().mapId;
  const bool listsBosses = isBountyMap(map) || hasBossesOf(map, {YWBOSS, HLBOSS});
  return listsBosses ? PkConst::NORMAL : PkConst::SPECIAL;
}
bool PkController::needShowRobotTipMap() const { return !isActivityMap(the<MainPlayData>().mapId); }
/// Whether this is a war or an arena: maps where pets can't come along.
static bool isContest() { return the<SceneController>().getSceneInfo().noPet; }
void PkController::onMap(const Event::MapChange&) {
  state.popupsReturn.stop();
  state.attackerLeaves.stop();  // the attacker is no longer in sight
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
List PkController::getAttackable(ActorKind kind) const {
  const auto& scene = the<SceneController>();
  if (scene.isInSafeArea() || the<MainPlayData>().pkMode == PK_MODE_PEACE) return {};
  List ids;
  for (auto* actor : scene.getActors(kind))
    if (checkPlayerCanPk(actor->getId())) ids.push_back(actor->getId());
  for (auto* mirror : scene.getAllMirrorVo()) {
    const ActorKind mirrored = mirror->getMirrorType() == ACTOR_HERO ? ACTOR_HERO : ACTOR_PLAYER;
    if (mirrored == kind && checkPlayerCanPk(mirror->getId())) ids.push_back(mirror->getId());
  }
  return ids;
}
List PkController::getPlayerData() const { return getAttackable(ACTOR_PLAYER); }
List PkController::getHeroData() const { return getAttackable(ACTOR_HERO); }
/// Whether the actor with that id has attacked the player.
bool PkController::checkIsAttack(i64 id) const {
  const auto me = the<SceneController>().getMainPlayerVo();
  if (!me) return false;
  const List& attackers = me->getAttrackList();
  return std::ranges::find(attackers, id) != attackers.end();
}

// ---- the warning ----

static constexpr double untilPeace = 5;  // seconds after the last blow
/// Notes that the player fights a boss or other people. The main screen holds back popups that can wait: for so many seconds or, in a
/// contest, until it ends.
void PkController::engage(double seconds) {
  the<HudController>().setEngaged(true);
  state.popupsReturn = after(seconds, [] { the<HudController>().setEngaged(isContest()); });
}
static bool isMeOrMyHero(const ActorVo& actor) { return actor.isMainPlayerType() || actor.isMainHero(); }
static bool isOnPlayersSide(const ActorVo& actor) { return actor.isMainPlayerType() || actor.isMine(); }
/// Whether the actor is another player or another player's hero. Mirrors of such people count only on some maps.
bool PkController::isOpponent(const ActorVo& actor) const {
  if (isMeOrMyHero(actor)) return false;
  return actor.isPlayerType() || actor.isHero() || (actor.isMirror() && needShowRobotTipMap());
}
/// A player who turns to a boss is about to fight: a popup that came now would have to close at the first blow.
void PkController::onTarget(const Event::MainPlayerTargetChange& e) {
  constexpr double onTheWay = 10;
  const auto target = the<SceneController>().getActorVo(e.role_id);
  if (target && target->isBoss() && !target->isDie()) engage(onTheWay);
}
void PkController::onKilled(const Event::Killed& e) {
  const bool alsoFightsPeople = state.fights;  // if so, popups wait until that fight is over
  const auto victim = the<SceneController>().getActorVo(e.role_id);
  constexpr double fallIsSeen = 3;  // seconds without popups, in which the player sees the boss fall, and its loot
  if (victim && victim->isBoss() && !alsoFightsPeople) engage(fallIsSeen);
}
void PkController::onHurt(const Event::Hurt& e) {
  const auto& scene = the<SceneController>();
  const auto attacker = scene.getActorVo(e.attacker);
  const auto victim = scene.getActorVo(e.role_id);
  if (!attacker || !victim) return;
  const bool isPlayersFight = isOnPlayersSide(*attacker) != isOnPlayersSide(*victim);
  const bool isWithBoss = attacker->isBoss() || victim->isBoss();
  if (isPlayersFight && isWithBoss) engage(untilPeace);
  const bool isHarm = e.type != DAMAGE_HEAL;
  if (isHarm && isMeOrMyHero(*victim) && isOpponent(*attacker)) beAttackedBy(*attacker);
}
void PkController::show_damage(const s2c::show_damage& m) { onHurt({m.target, m.attackerId, m.damage, m.damage_type}); }
/// Another player has struck the player or the hero: opens the list of people and warns the player, but not at every blow.
void PkController::beAttackedBy(const ActorVo& attacker) {
  constexpr double overAfter = 30;
  state.attackerLeaves = after(overAfter, [this] { calmDown(); });
  const double now = gameTime();
  if (now > state.nextOpenTime) open(Open::pkListView{PK_PAGE_PLAYER});
  if (now < state.nextAttackTime) return;
  state.nextAttackTime = now + PkConst::TIP_SPACE;
  state.beAttack = true;
  warn(attacker);
}
void PkController::warn(const ActorVo& attacker) {
  const bool canStrikeBack = the<TargetController>().checkIsTargetCanAttack(attacker);
  the<HudController>().setPkBtnFlashEffect(!canStrikeBack);
  the<TipController>().showTip(canStrikeBack ? "您正受到其他玩家攻击" : "您正遭受攻击，切换PK模式可进行反击！");
  auto& guide = the<NoviceController>();
  if (canStrikeBack || the<ViewManager>().isWindowOpen() || guide.hasGuide(NoviceConst::guide_pk)) return;
  guide.markNovice(NoviceConst::guide_pk);
  open(Open::pkGuide{});
}
/// The attacker is gone: the button for PK modes no longer flashes. The list closes, unless this map always shows it or it isn't empty. The
/// next attack opens it again, since it wasn't the player who closed it.
void PkController::calmDown() {
  the<HudController>().setPkBtnFlashEffect(false);
  const bool isWanted = isNeedShowPkList() || !getPlayerData().empty() || !getHeroData().empty();
  if (!isShowPk() || isWanted) return;
  the<ViewManager>().close(list);
  state.nextOpenTime = 0;
}
/// Marks the warning of an attack as noticed, and puts off the next warning.
void PkController::setAttackTimeSpace() {
  if (!state.beAttack) return;
  state.beAttack = false;
  state.nextAttackTime += PkConst::TIP_COUNT_SPACE;
}
void PkController::setOpenTimeSpace() { state.nextOpenTime = gameTime() + PkConst::TIP_OPEN_SPACE; }

/// The server sends this with each blow between the player and other people. Popups then wait for a moment, as in a fight with a boss, and
/// the button for PK modes is red until there was no such blow for ten seconds.
void PkController::update_fighting(const s2c::update_fighting&) {
  engage(untilPeace);
  constexpr double redFor = 10;
  state.fightEnds = after(redFor, [this] {
    state.fights = false;
    dispatch(Event::HudChange{});
  });
  const bool hasBegun = !state.fights;
  state.fights = true;
  if (hasBegun) dispatch(Event::HudChange{});
}
void PkController::onPlayer(const Event::PlayerDataUpdate& e) {
  if (e.key == ROLEATTRIB_PK_MODE) the<HudController>().setPkBtnFlashEffect(false);
}

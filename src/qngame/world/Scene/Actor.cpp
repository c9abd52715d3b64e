#include "qngame/world/Scene/Actor.h"

#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/character/RoleController.h"
#include "qngame/shared/common/Events.h"
#include "qngame/world/Scene/GroundEffects.h"
#include "qngame/world/Scene/MapUtil.h"
#include "qngame/world/Scene/SceneController.h"

static MapPoint placeOf(MapCell cell) { return MapUtil::getPixelByGrid(the<SceneController>().getCurMapId(), cell); }

ActorVo::ActorVo(const s2c::actor_info& info)
    : info(info), monster(info.kind == ACTOR_MONSTER ? getMonster(info.config_id) : Found<MonsterTypeData>()), at(placeOf(getGridPos())) {}
i64 ActorVo::getSkin() const { return isHero() ? ask(Ask::getSkinShow{info.owner_id}) : 0; }
/// The model of the body. People without visible clothes have the body of their job and sex.
i64 ActorVo::getBodyModelId() const {
  const i64 sex = info.look % 10;  // the look of players and heroes is job * 10 + sex
  if (const i64 skin = getSkin()) return lookOfClothes(skin, sex, getJob());
  if (getLook(LOOK_BODY)) return lookOfClothes(getLook(LOOK_BODY), sex);
  const bool isPerson = isPlayerType() || isHero() || isMirror();
  return isPerson ? plainBody(info.look) : info.look;
}
bool ActorVo::isMainPlayerType() const { return getId() == the<MainPlayData>().playerId; }
bool ActorVo::isMine() const { return info.owner_id == the<MainPlayData>().playerId; }
bool ActorVo::HavaStatuBit(i64 status) const { return std::ranges::find(info.statuses, status) != info.statuses.end(); }
List ActorVo::getShownStatuses() const {
  List shown = info.statuses;
  std::erase_if(shown, [](i64 status) {
    const auto row = getStatusData(status);
    return !row || row->icon.empty();  // a status that is unknown, as from a newer server, or has no icon
  });
  return shown;
}
/// The factor by which the actor's statuses multiply passion points; 0 if none does.
i64 ActorVo::getJQPaoDianBuffLevel() const {
  i64 most = 0;
  for (const i64 status : info.statuses) most = std::max(most, passionFactorOf(status));
  return most;
}

void ActorSo::place(MapCell cell) {
  info.pos_x = cell.x;
  info.pos_y = cell.y;
  at = to = placeOf(cell);
  stepLeft = 0;
}
void ActorSo::face(MapCell cell) {
  if (const auto d = directionTo(getGridPos(), cell); d != DIRECTION_NIL) direction = d;
}
void ActorSo::stepTo(MapCell cell, double seconds) {
  const bool leavesFootprint = ++steps % 2 == 0 && !hidden;
  if (leavesFootprint) addZuJiEffect(getLook(LOOK_FOOTPRINT), at, *this);
  face(cell);
  info.pos_x = cell.x;
  info.pos_y = cell.y;
  to = placeOf(cell);
  stepLeft = seconds;
  act(States::Move, seconds);
}
void ActorSo::act(States what, double seconds) {
  state = what;
  stateLeft = seconds;
  if (what == States::Attack) blowAge = 0;
}
/// Lets time pass. Returns true if a step or a blow has just ended.
bool ActorSo::advance(double delta) {
  blowAge += delta;
  age += delta;
  const bool isBetweenCells = stepLeft > 0;
  if (isBetweenCells) {
    const double part = std::min(1.0, delta / stepLeft);  // how much of the way to the next cell is covered now
    at = {at.x + (to.x - at.x) * part, at.y + (to.y - at.y) * part};
    stepLeft -= delta;
  }
  const bool isStepOrBlow = state == States::Move || state == States::Attack;
  if (!isStepOrBlow) return false;
  stateLeft -= delta;
  constexpr double roundingError = 1e-9;
  return stateLeft <= roundingError;
}

void ActorSo::setTargetID(i64 id) {
  const bool isNews = std::exchange(target, id) != id;
  if (isNews && isMainPlayerType()) dispatch(Event::MainPlayerTargetChange{id});
}
bool ActorSo::doCommand() { return the<SceneController>().runCommand(); }
void ActorSo::doIdle() {
  if (state != States::Dead) act(States::Idle, 0);
  if (isMainPlayerType()) the<SceneController>().endWalk();
}
void ActorSo::stopMovePathAndNoIdle() { the<SceneController>().endWalk(); }
void ActorSo::userMFD(i64 skill) { the<SceneController>().sendAttack(getGridPos(), skill); }
void ActorSo::doWaJue() { send<c2s::dig_corpse>(getId()); }

#include "qngame/world/Scene/SceneController.h"

#include "base/log.h"
#include "base/parts.h"
#include "core/path/findpath.h"
#include "core/ui/gamescene.h"
#include "platform/draw/pictures.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/common/Events.h"
#include "qngame/world/Scene/MapUtil.h"
#include "qngame/world/Skill/SkillConsts.h"

static const Controller<SceneController> controller{90};
static const FrameStep frame{FrameStep::Timers + 50, "scene", [](double delta) {
                               if (auto* scene = maybe<SceneController>()) scene->update(delta);
                             }};

SceneController::SceneController() {
  using Me = SceneController;
  receive<&Me::enter_map, &Me::actor_info, &Me::pet_info, &Me::role_disappear, &Me::actor_move, &Me::actor_attack, &Me::actor_hurt,
          &Me::actor_revive, &Me::actor_status, &Me::actor_look, &Me::corpse_info, &Me::gathering, &Me::safe_area, &Me::trap_info>();
  listen<&Me::onEntered>();
  replies<&Me::isInCaiji, &Me::gotoPlace, &Me::teleportToTask>(this);
}
/// A lost connection only interrupts the walk: it continues once the player is back on the same map.
void SceneController::userInfoReset() {
  auto pausedWalk = std::exchange(walk, {});  // clearMap() would end it
  if (mapId) leftMap = mapId;
  clearMap();
  mapId = 0;
  walk = std::move(pausedWalk);
}
void SceneController::reset() {
  clearMove();
  journey = {};
  userInfoReset();
  the<GameScene>().clear();  // otherwise the actors would still be seen behind the login
}
void SceneController::disconnect() { halted = true; }

// ---- who is in view ----

ActorSo* SceneController::getActorSo(i64 id) {
  const auto a = byId.find(id);
  return a == byId.end() ? nullptr : a->second;
}
Found<ActorVo> SceneController::getActorVo(i64 id) const {
  const auto a = byId.find(id);
  return a == byId.end() ? nullptr : a->second;
}
ActorSo* SceneController::getMainPlayerSo() { return getActorSo(the<MainPlayData>().playerId); }
Found<ActorVo> SceneController::getMainPlayerVo() const { return getActorVo(the<MainPlayData>().playerId); }

template <class Test> static ActorSo* firstOf(const std::vector<std::unique_ptr<ActorSo>>& actors, Test test) {
  const auto a = std::ranges::find_if(actors, [&](auto& actor) { return test(*actor); });
  return a == actors.end() ? nullptr : a->get();
}
Found<ActorVo> SceneController::getMonsterByConfigId(i64 config) const {
  return firstOf(actors, [&](auto& a) { return a.isMonster() && a.getConfigID() == config && !a.isDie(); });
}
/// The nearest thing of that kind; if config is 0, the nearest of any kind.
Found<ActorVo> SceneController::getInteractiveByConfigId(i64 config) const {
  auto things = getActors(ACTOR_INTERACTIVE);
  if (config) std::erase_if(things, [config](auto* a) { return a->getConfigID() != config; });
  const auto me = getMainPlayerVo();
  const auto way = [&](auto* a) { return me ? cellsBetween(me->getGridPos(), a->getGridPos()) : 0; };
  const auto nearest = std::ranges::min_element(things, {}, way);
  return nearest == things.end() ? nullptr : *nearest;
}
ActorSo* SceneController::getCarSo(i64 playerId) {
  return firstOf(actors, [&](auto& a) { return a.getKind() == ACTOR_CAR && a.getOwner() == playerId; });
}
std::vector<const ActorVo*> SceneController::getActors(ActorKind kind) const {
  std::vector<const ActorVo*> found;
  for (auto& a : actors)
    if (a->getKind() == kind) found.push_back(a.get());
  return found;
}
bool SceneController::hideOneSo(ActorKind kind) {
  auto* one = firstOf(actors, [&](auto& a) { return a.getKind() == kind && !a.isMainPlayerType() && !a.isHidden(); });
  if (one) one->hidden = true;
  return one;
}
bool SceneController::ShowOneSo(ActorKind kind) {
  auto* one = firstOf(actors, [&](auto& a) { return a.getKind() == kind && a.isHidden(); });
  if (one) one->hidden = false;
  return one;
}

// ---- the map ----

i64 SceneController::getMapAIType() const {
  const auto map = getScene(mapId);
  return map ? map->ai_type : 0;
}
void SceneController::clearMap() {
  if (mapId && the<Pictures>().worksInBackground) the<GameScene>().hold();  // the last picture stays until the next map can be drawn
  commands.clear();
  endWalk();
  actors.clear();
  byId.clear();
  traps.clear();
  safe = false;
  travelsUntil = 0;
  gathered = 0;
}
void SceneController::enter_map(const s2c::enter_map& m) {
  if (!getScene(m.map_id)) return log_error(text("enter_map: MapData has no map %s", m.map_id));
  const bool wasConnectionLost = !mapId && m.map_id == leftMap;
  const bool hasWalkLedHere = walk && walk->map == m.map_id && m.map_id != mapId;
  std::optional<Walk> unfinished;  // a walk that goes on here, so clearMap() must not end it
  if (wasConnectionLost || hasWalkLedHere) std::swap(unfinished, walk);
  clearMap();
  walk = std::move(unfinished);
  if (walk) walk->begun = false;
  mapId = m.map_id;
  halted = false;
  sceneInfo = {.noTrapBlock = (m.rules & RULE_NO_TRAPS) != 0,
               .noAngerMagic = (m.rules & RULE_NO_ANGER_MAGIC) != 0,
               .noPet = (m.rules & RULE_NO_PET) != 0,
               .noPK = (m.rules & RULE_NO_PK) != 0,
               .isHideZuJi = (m.rules & RULE_NO_FOOTPRINTS) != 0};
  the<MainPlayData>().mapId = mapId;
  the<MainPlayData>().map_template_id = m.template_id;
  the<FindPath>().initMap(MapUtil::getMapConfigData(mapId));
  entering = true;
}
/// Must run before other listeners of this event, which read the player's state.
void SceneController::onEntered(const Event::EnterGameScene&) {
  if (entering && getMainPlayerVo()) finishEntry();  // the server has sent role_info only after the map
  if (!getMainPlayerVo())                            // the screen stays empty, so the log must say why
    log_error(
        text("enter_game_end: the server has sent no actor_info for the player (role_id %s, map %s)", the<MainPlayData>().playerId, mapId));
}
/// Announces the new map as soon as the player is on it, and continues a journey.
void SceneController::finishEntry() {
  entering = false;
  dispatch(Event::MapChange{mapId});
  if (walk && walk->map != mapId) travel(walk->map);  // the connection was lost on the way to that map
  walkLink();                                         // if a link has led the player to this map, it may name a place there
}

// ---- news of actors from the server ----

static void announce(const ActorVo& a) {
  if (a.isMonster()) dispatch(Event::AddMonsterEntity{a.getId()});
  if (a.isPlayerType()) dispatch(Event::AddPlayerEntity{a.getId()});
  if (a.isHero()) dispatch(Event::AddHeroEntity{a.getId()});
  if (a.isMirror()) dispatch(Event::AddMirrorEntity{a.getId()});
  if (a.getKind() == ACTOR_CAR) dispatch(Event::AddCarEntity{a.getId()});
  if (a.getKind() == ACTOR_INTERACTIVE) dispatch(Event::AddInteractiveEntity{a.getId()});
}
static void announceIfSummon(const ActorVo& a, bool isAlive) {
  if (a.getKind() == ACTOR_SUMMON) dispatch(Event::SummonChange{a.getOwner(), a.getSummonKind(), isAlive});
}
static void announceEndIfSummon(const ActorVo& a) {
  constexpr bool isAlive = false;
  announceIfSummon(a, isAlive);
}
/// Announces the life of the player or the hero, and its maximum only if that has changed.
static void announceLife(const ActorVo& a) {
  if (!a.isMainPlayerType() && !a.isMainHero()) return;
  auto& who = characterOf(a.isHero());
  const bool hasNewMaximum = who.getAttr(ROLEATTRIB_MAX_HP) != a.getMaxHp();
  if (hasNewMaximum)
    who.updateAll({ROLEATTRIB_HP, ROLEATTRIB_MAX_HP}, {a.getHp(), a.getMaxHp()});
  else
    who.update(ROLEATTRIB_HP, a.getHp());
}
/// Replaces the data of an actor that the server has sent again. An actor in the middle of a step finishes that step.
void SceneController::renew(ActorSo& known, ActorSo fresh) {
  constexpr i64 withinStep = 2;  // cells
  const auto at = known.getGridPos();
  const bool isMuchChanged = known.isDie() != fresh.isDie() || cellsBetween(at, fresh.getGridPos()) > withinStep;
  if (isMuchChanged) {
    fresh.looks = known.looks;
    known = std::move(fresh);
    return;
  }
  known.info = fresh.info;
  known.monster = fresh.monster;
  known.info.pos_x = at.x;
  known.info.pos_y = at.y;
}
void SceneController::actor_info(const s2c::actor_info& m) {
  if (!mapId) return;
  auto fresh = std::make_unique<ActorSo>(m);
  fresh->place(fresh->getGridPos());
  fresh->direction = Direction(within(m.direction, DIRECTION_DOWN, DIRECTION_RIGHT_DOWN));
  if (fresh->isDie()) fresh->state = States::Dead;
  const ActorVo a = *fresh;  // a copy, since listeners may change who is on the map
  if (auto* known = getActorSo(m.role_id)) {
    renew(*known, std::move(*fresh));
    return announceLife(a);
  }
  byId[m.role_id] = fresh.get();
  actors.push_back(std::move(fresh));
  announceIfSummon(a, !a.isDie());
  announceLife(a);
  if (a.isMainPlayerType() && entering) return finishEntry();
  announce(a);
}
void SceneController::pet_info(const s2c::pet_info& m) {
  actor_info({.role_id = m.role_id,
              .kind = ACTOR_PET,
              .name = m.name,
              .pos_x = m.pos_x,
              .pos_y = m.pos_y,
              .direction = m.direction,
              .hp = m.hp,
              .max_hp = m.max_hp,
              .level = m.level,
              .look = m.look,
              .owner_id = m.owner_id,
              .statuses = m.statuses});
}
void SceneController::role_disappear(const s2c::role_disappear& m) {
  const auto at = std::ranges::find(actors, m.role_id, [](auto& a) { return a->getId(); });
  if (at == actors.end()) return;
  const auto gone = std::move(*at);
  actors.erase(at);
  byId.erase(m.role_id);
  auto* me = getMainPlayerSo();
  const bool wasAttacker = me && std::erase(me->attackers, m.role_id);
  if (getMainPlayerTargetId() == m.role_id) setMainPlayerTargetId(0);
  if (wasAttacker) dispatch(Event::AttackerUpdate{});
  announceEndIfSummon(*gone);
  if (gone->isBoss()) dispatch(Event::CorpseChange{.role_id = m.role_id, .there = false});
  dispatch(Event::RemoveEntity{m.role_id});
}
void SceneController::actor_move(const s2c::actor_move& m) {
  auto* a = getActorSo(m.role_id);
  if (!a) return;
  const bool isStep = m.ms > 0;  // otherwise the actor is put there at once, for example by a blink
  if (isStep) {
    // seconds by which the next step of others may be late: their steps take that much longer, so that they walk evenly
    constexpr double late = 0.12;
    a->stepTo({m.pos_x, m.pos_y}, double(m.ms) / 1000 + (a->isMainPlayerType() ? 0 : late));
    return;
  }
  a->place({m.pos_x, m.pos_y});
  if (!a->isMainPlayerType()) return a->doIdle();
  const bool hasBlinked = std::exchange(blinks, false);  // the player's own skill has moved them, and they walk on from there
  if (hasBlinked) {
    a->act(States::Idle, 0);
    return pauseWalk();
  }
  // If no skill has moved the player, the server has refused a step, a blow or a journey.
  a->doIdle();  // also ends the walk
  travelsUntil = 0;
}
void SceneController::actor_attack(const s2c::actor_attack& m) {
  auto* const attacker = getActorSo(m.role_id);
  if (attacker && attacker->isMainPlayerType()) {
    // The player's own figure has begun its blow already, before the server's answer. If it blinks, the next actor_move says where to.
    blinks = m.magic_type == MAGICMAGA_BLINK;
  } else if (attacker) {
    attacker->face({m.pos_x, m.pos_y});
    constexpr double blowTime = 0.5;
    attacker->act(States::Attack, blowTime);
  }
  dispatch(Event::SkillCast{m.role_id, m.target_id, m.magic_type, {m.pos_x, m.pos_y}});
}
void SceneController::actor_hurt(const s2c::actor_hurt& m) {
  auto* a = getActorSo(m.role_id);
  if (!a) return;
  const bool hasNewAttacker = noteAttacker(*a, m.killer_id);
  const bool isFirstBlow = a->info.hp == a->info.max_hp;
  if (isFirstBlow && a->isMonster() && a->state == States::Idle)
    if (const auto attacker = getActorVo(m.killer_id)) a->face(attacker->getGridPos());  // later, a monster turns to its targets
  const bool dies = !a->isDie() && m.hp <= 0;
  a->info.hp = m.hp;
  if (dies) a->act(States::Dead, 0);

  const ActorVo victim = *a;  // a copy, since listeners may change who is on the map
  if (dies && victim.isMainPlayerType()) pauseWalk();
  announceLife(victim);
  if (hasNewAttacker) dispatch(Event::AttackerUpdate{});
  dispatch(Event::Hurt{m.role_id, m.killer_id, m.damage, m.damage_type});
  if (!dies) return;
  announceEndIfSummon(victim);
  if (getMainPlayerTargetId() == m.role_id) setMainPlayerTargetId(0);
  dispatch(Event::Killed{m.role_id, m.killer_id});
  if (victim.isBoss()) dispatch(Event::BOSSDIE{m.role_id});
}
/// Notes which other people strike the player; true if this attacker is new.
bool SceneController::noteAttacker(ActorSo& victim, i64 id) {
  const auto who = getActorVo(id);
  if (!victim.isMainPlayerType() || !who || who->isMine()) return false;
  const bool isPerson = who->isPlayerType() || who->isHero() || who->isMirror();
  if (!isPerson) return false;
  if (std::ranges::find(victim.attackers, id) != victim.attackers.end()) return false;
  victim.attackers.push_back(id);
  return true;
}
void SceneController::actor_revive(const s2c::actor_revive& m) {
  auto* a = getActorSo(m.role_id);
  if (!a) return;
  a->info.hp = m.hp;
  a->act(States::Idle, 0);
  announceLife(ActorVo(*a));
  dispatch(Event::Revived{m.role_id});
}
void SceneController::actor_status(const s2c::actor_status& m) {
  auto* a = getActorSo(m.role_id);
  if (!a || a->HavaStatuBit(m.status) == m.on) return;
  if (m.on) {
    a->info.statuses.push_back(m.status);
    dispatch(Event::AddStatus{m.role_id, m.status});
  } else {
    std::erase(a->info.statuses, m.status);
    dispatch(Event::RemoveStatus{m.role_id, m.status});
  }
}
void SceneController::actor_look(const s2c::actor_look& m) {
  auto* a = getActorSo(m.role_id);
  if (!a) return;
  for (size_t i = 0; i < std::min(m.parts.size(), m.looks.size()); ++i)
    if (m.parts[i] >= LOOK_BODY && m.parts[i] < LOOK_END) a->looks[size_t(m.parts[i])] = m.looks[i];
}
void SceneController::corpse_info(const s2c::corpse_info& m) {
  auto* a = getActorSo(m.role_id);
  if (!a) return;
  a->treasure = !m.dug;
  dispatch(Event::CorpseChange{.role_id = m.role_id, .there = true, .disappearTime = m.disappear_time, .dug = m.dug});
}
void SceneController::gathering(const s2c::gathering& m) {
  gathered = m.interactive_id;
  auto* me = getMainPlayerSo();
  if (const auto* thing = getActorSo(gathered); me && thing) me->face(thing->getGridPos());
  dispatch(Event::GatheringChange{gathered ? double(m.ms) / 1000 : 0});
}
void SceneController::safe_area(const s2c::safe_area& m) {
  const bool isNews = std::exchange(safe, m.inside) != m.inside;
  if (isNews) dispatch(Event::SafeChange{m.inside});
}
void SceneController::trap_info(const s2c::trap_info& m) {
  const MapCell cell{m.pos_x, m.pos_y};
  const bool isNews = m.on ? traps.emplace(m.trap_id, cell).second : traps.erase(m.trap_id) > 0;
  if (isNews) dispatch(Event::TrapChange{cell, m.on});
}

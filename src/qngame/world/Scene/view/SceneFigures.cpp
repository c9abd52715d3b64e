#include "qngame/world/Scene/view/SceneFigures.h"

#include <cmath>

#include "platform/art/ground.h"
#include "qngame/shared/common/StandIn.h"
#include "qngame/world/Scene/SceneController.h"
#include "qngame/world/Scene/view/SpellsUnderway.h"

static constexpr double flash = 0.16, mounting = 0.25, decaying = 0.5;  // seconds

SceneFigures::SceneFigures(const SeenMap& seen) : seen(seen) { listen<&SceneFigures::onHurt, &SceneFigures::onKilled>(); }

// ---- events ----

/// Notes when the attacker's latest blow is seen to hit the victim. Forgets moments that are longer ago than `keptFor` seconds.
void SceneFigures::noteBlow(Moments& moments, i64 victim, i64 attacker, double keptFor) const {
  std::erase_if(moments, [&](auto& moment) { return seen.time - moment.second > keptFor; });
  moments[victim] = seen.time + the<SpellsUnderway>().secondsToStrike(attacker, victim);
}
void SceneFigures::onHurt(const Event::Hurt& e) {
  if (e.damage > 0) noteBlow(struck, e.role_id, e.attacker, flash);
}
void SceneFigures::onKilled(const Event::Killed& e) {
  constexpr double longest = 5;  // seconds after which a fall is over and forgotten
  noteBlow(falls, e.role_id, e.killer, longest);
}
void SceneFigures::noteMoves() {
  for (auto& a : the<SceneController>().getActors()) {
    const auto [known, hasJustAppeared] = manners.try_emplace(a->getId());
    Manner& manner = known->second;
    if (hasJustAppeared) manner = {.ride = {.mount = a->getRide()}, .turn = {.shown = a->getDirStateConst(), .since = seen.time}};
    manner.seen = seen.time;
    if (a->getStatesConsts() != States::Idle) manner.moved = seen.time;
    if (!a->isDie()) manner.life = a->getHp();  // shown until the deadly blow is seen to land
    noteRide(manner.ride, a->getRide());
    noteTurn(manner.turn, *a);
    noteBody(*a);
  }
  std::erase_if(manners, [this](auto& manner) { return seen.time - manner.second.seen > decaying; });
  std::erase_if(bodies, [this](auto& body) { return seen.time - body.second.lastOnMap > decaying; });
  if (the<SceneController>().getMainPlayerIsMoving()) steppedAt = seen.time;
}
/// Notes a change of mount. An actor that changes back halfway fades back from there: what was left of the last change counts as done.
void SceneFigures::noteRide(Ride& ride, i64 mount) const {
  if (ride.mount == mount) return;
  const double leftOfLastChange = std::max(0., ride.since + mounting - seen.time);
  ride = {.mount = mount, .former = ride.mount, .since = seen.time - leftOfLastChange};
}
/// Notes a turn. Monsters are long, so they turn step by step.
void SceneFigures::noteTurn(Turn& turn, const ActorSo& a) const {
  constexpr double eighth = 0.05;       // seconds for an eighth of a full turn
  constexpr int sides = DIRECTION_NIL;  // the directions are numbered from 0, and DIRECTION_NIL follows the last of them
  const Direction wanted = shownDirectionOf(a);
  if (wanted == DIRECTION_NIL || turn.shown == DIRECTION_NIL || a.isPlayerType() || a.isHero()) turn.shown = wanted;
  for (; turn.shown != wanted && seen.time - turn.since >= eighth; turn.since += eighth) {
    const bool clockwise = (wanted - turn.shown + sides) % sides <= sides / 2;
    turn.shown = Direction((turn.shown + (clockwise ? 1 : sides - 1)) % sides);
  }
  if (turn.shown == wanted) turn.since = seen.time;
}
void SceneFigures::noteBody(const ActorSo& a) {
  const auto known = bodies.find(a.getId());
  if (!isLying(a)) {
    if (known != bodies.end()) bodies.erase(known);
  } else if (known == bodies.end()) {
    bodies.emplace(a.getId(), Body{a, seen.time});
  } else {
    known->second.lastOnMap = seen.time;
  }
}

// ---- poses ----

bool SceneFigures::isAboutToFall(const ActorSo& a) const {
  const auto fall = falls.find(a.getId());
  return fall != falls.end() && seen.time < fall->second;
}
/// Until the last blow is seen to land, the life from before it.
i64 SceneFigures::lifeOf(const ActorSo& a) const {
  const auto manner = manners.find(a.getId());
  return isAboutToFall(a) && manner != manners.end() ? manner->second.life : a.getHp();
}
bool SceneFigures::isLying(const ActorSo& a) const { return a.isDie() && !a.isMainPlayerType() && !isAboutToFall(a); }
bool SceneFigures::isFading(const ActorSo& body) const {
  const auto known = bodies.find(body.getId());
  return known != bodies.end() && known->second.lastOnMap < seen.time;
}
/// How many seconds ago the actor's movement began. Actors that only stand or walk begin at different times, so that they don't move in
/// step.
double SceneFigures::ageOf(const ActorSo& a) const {
  const auto fall = falls.find(a.getId());
  if (a.isDie() && fall != falls.end() && seen.time >= fall->second) return seen.time - fall->second;
  constexpr double calmly = 3;  // gathering is drawn as blows, but slower by this factor
  if (gathers(a)) return seen.time / calmly;
  return a.isAttState() ? a.getBlowAge() : seen.time + 0.37 * double(a.getId() % 7);
}
/// Whether this is the player, gathering something: the player then reaches for it again and again, with empty hands.
bool SceneFigures::gathers(const ActorSo& a) const {
  return a.isMainPlayerType() && a.getStatesConsts() == States::Idle && ask(Ask::isInCaiji{});
}
/// The movement to draw. Between two walks, the player isn't shown standing for the moment until the next one begins.
Actions SceneFigures::actionOf(const ActorSo& a) const {
  constexpr double moment = 0.08;
  if (a.isMainPlayerType() && a.getStatesConsts() == States::Idle && seen.time - steppedAt < moment) return Actions::Walk;
  if (gathers(a)) return Actions::Attack;
  switch (a.getStatesConsts()) {
    case States::Move: return Actions::Walk;
    case States::Attack: return Actions::Attack;
    case States::Dead: return Actions::Die;
    default: return Actions::Stand;
  }
}
/// The direction in which the actor is drawn. People stand with their legs wide apart, which can be seen least if they look to the front or
/// to the lower left. So after a while, those who look to a side turn to the nearer of these two directions.
Direction SceneFigures::shownDirectionOf(const ActorSo& a) const {
  constexpr double pause = 2.5;  // seconds, longer than the time between two blows
  const Direction direction = a.getDirStateConst();
  const bool isPerson = a.isPlayerType() || a.isHero();
  if (!isPerson || a.getRideState()) return direction;
  const auto manner = manners.find(a.getId());
  const bool hasJustMoved = manner != manners.end() && seen.time - manner->second.moved <= pause;
  if (a.getStatesConsts() != States::Idle || gathers(a) || hasJustMoved) return direction;
  const i64 sideways = cellBeside({}, direction).x;
  const bool looksLeft = sideways < 0;
  const bool looksRight = sideways > 0;
  if (looksLeft) return DIRECTION_LEFT_DOWN;
  return looksRight ? DIRECTION_DOWN : direction;
}
ModelHow SceneFigures::poseOf(const ActorSo& a) const {
  const auto manner = manners.find(a.getId());
  return {.direction = manner == manners.end() ? shownDirectionOf(a) : manner->second.turn.shown,
          .action = isAboutToFall(a) ? Actions::Stand : actionOf(a),
          .age = ageOf(a),
          .weaponId = gathers(a) ? 0 : a.getWeaponModelId(),
          .wingId = the<SceneController>().areWingsHidden() ? 0 : a.getWingModelId(),
          .rideId = a.getRide(),
          .standsOut = a.isMainPlayerType()};
}

// ---- drawing ----

/// Draws a thing to gather. Without a picture it is a herb, as most things are.
static void drawThing(Brush& brush, const ActorSo& thing, float side) {
  const Rect at{0, 0, side, side};
  if (!brush.painting(standIn("thing", thing.getName().raw(), 0), at)) brush.drawing("herb", at, [side] { return drawHerb(int(side)); });
}
void SceneFigures::draw(Brush& brush, const ActorSo& a) const {
  const Rect at = seen.figureOf(a);
  // The actor's own pictures may be wider than its square. They also show its steps, so it doesn't hop.
  const bool isPictured = sideOfPictures(a.getBodyModelId()) > 0;
  if (!brush.sees(isPictured ? at.grown(at.width) : at)) return;
  Brush figure = brush;
  const bool hops = actionOf(a) == Actions::Walk && !a.getRideState() && !isPictured;
  const float height = hops ? 3 * std::abs(std::sin(float(seen.time) * 11 + float(a.getId()))) : 0;
  figure.move(at.x, at.y - height);
  if (a.getKind() == ACTOR_INTERACTIVE)
    drawThing(figure, a, at.width);
  else
    drawCreature(figure, a, at.width);
}
/// How clearly the actor is drawn: all but the player fade in, bodies fade away, and actors who hide are hardly visible.
double SceneFigures::clearnessOf(const ActorSo& a) const {
  constexpr double coming = 0.5;  // seconds
  double clearness = 1;
  if (isFading(a))
    clearness = 1 - (seen.time - bodies.at(a.getId()).lastOnMap) / decaying;
  else if (!a.isMainPlayerType())
    clearness = std::min(1.0, a.getAge() / coming);
  return a.HavaStatuBit(STATUS_INVISIBLE) ? 0.4 * clearness : clearness;
}
/// Draws a person or a monster, which flashes when it is struck.
void SceneFigures::drawCreature(Brush& brush, const ActorSo& a, float side) const {
  Brush body = brush.faded(clearnessOf(a));
  drawWithRide(body, a, side);
  const auto hit = struck.find(a.getId());
  if (hit == struck.end()) return;
  const double sinceHit = seen.time - hit->second;
  if (sinceHit < 0 || sinceHit > flash) return;
  Brush light = brush.asLight(1 - sinceHit / flash);
  drawWithRide(light, a, side);
}
/// Draws the actor, mounted or on foot. After a change of mount, the old picture fades out while the new one fades in.
void SceneFigures::drawWithRide(Brush& brush, const ActorSo& a, float side) const {
  ModelHow pose = poseOf(a);
  const auto manner = manners.find(a.getId());
  const Ride ride = manner == manners.end() ? Ride{pose.rideId} : manner->second.ride;
  const double share = std::min(1.0, (seen.time - ride.since) / mounting);
  Brush coming = brush.faded(share);
  Brush going = brush.faded(1 - share);
  drawModel(coming, a.getBodyModelId(), side, pose);
  if (share == 1) return;
  pose.rideId = ride.former;
  drawModel(going, a.getBodyModelId(), side, pose);
}

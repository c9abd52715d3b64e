#include "qngame/world/Scene/view/SceneFigures.h"

#include <cmath>

#include "platform/art/ground.h"
#include "qngame/shared/common/StandIn.h"
#include "qngame/world/Scene/SceneController.h"
#include "qngame/world/Scene/view/SpellsUnderway.h"

static constexpr double flash = 0.16, mounting = 0.25, decaying = 0.5;  // seconds

SceneFigures::SceneFigures(const SeenMap& seen) : seen(seen) { listen<&SceneFigures::onHurt, &SceneFigures::onKilled>(); }

// ---- events ----

void SceneFigures::note(Moments& moments, i64 role, i64 by, double seconds) const {
  std::erase_if(moments, [&](auto& moment) { return seen.time - moment.second > seconds; });
  moments[role] = seen.time + the<SpellsUnderway>().strikesIn(by, role);
}
void SceneFigures::onHurt(const Event::Hurt& e) {
  if (e.damage > 0) note(struck, e.role_id, e.attacker, flash);
}
void SceneFigures::onKilled(const Event::Killed& e) {
  constexpr double longest = 5;  // seconds after which a fall is over and forgotten
  note(falls, e.role_id, e.killer, longest);
}
void SceneFigures::noteMoves() {
  for (auto& a : the<SceneController>().getActors()) {
    auto& manner = manners.try_emplace(a->getId(), Manner{{a->getRide()}, {a->getDirStateConst(), seen.time}}).first->second;
    manner.seen = seen.time;
    if (a->getStatesConsts() != States::Idle) manner.moved = seen.time;
    if (!a->isDie()) manner.life = a->getHp();
    noteRide(manner.ride, a->getRide());
    noteTurn(manner.turn, *a);
    noteBody(*a);
  }
  std::erase_if(manners, [this](auto& manner) { return seen.time - manner.second.seen > decaying; });
  std::erase_if(bodies, [this](auto& body) { return seen.time - body.second.there > decaying; });
  if (the<SceneController>().getMainPlayerIsMoving()) steppedAt = seen.time;
}
/// Notes a change of mount. An actor that changes back halfway fades back from there.
void SceneFigures::noteRide(Ride& ride, i64 now) const {
  const double left = std::max(0., ride.since + mounting - seen.time);
  if (ride.now != now) ride = {now, ride.now, seen.time - left};
}
/// Notes a turn. Monsters are long, so they turn step by step.
void SceneFigures::noteTurn(Turn& turn, const ActorSo& a) const {
  constexpr double eighth = 0.05;  // seconds for an eighth of a full turn
  constexpr int sides = DIRECTION_NIL;
  const Direction wanted = sideOf(a);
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
    known->second.there = seen.time;
  }
}

// ---- poses ----

bool SceneFigures::isAboutToFall(const ActorSo& a) const {
  const auto fall = falls.find(a.getId());
  return fall != falls.end() && seen.time < fall->second;
}
i64 SceneFigures::lifeOf(const ActorSo& a) const {
  const auto manner = manners.find(a.getId());
  return isAboutToFall(a) && manner != manners.end() ? manner->second.life : a.getHp();
}
bool SceneFigures::isLying(const ActorSo& a) const { return a.isDie() && !a.isMainPlayerType() && !isAboutToFall(a); }
bool SceneFigures::isFading(const ActorSo& body) const {
  const auto known = bodies.find(body.getId());
  return known != bodies.end() && known->second.there < seen.time;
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
/// The side that the actor shows. People stand with their legs wide apart, which looks odd from the side, so after a while they turn a
/// little towards the viewer.
Direction SceneFigures::sideOf(const ActorSo& a) const {
  constexpr double pause = 2.5;  // seconds, longer than the time between two blows
  const Direction side = a.getDirStateConst();
  const auto manner = manners.find(a.getId());
  const bool rests =
      a.getStatesConsts() == States::Idle && !gathers(a) && (manner == manners.end() || seen.time - manner->second.moved > pause);
  if (!rests || a.getRideState() || !(a.isPlayerType() || a.isHero())) return side;
  const i64 ahead = cellBeside({}, side).x;
  return ahead < 0 ? DIRECTION_LEFT_DOWN : ahead > 0 ? DIRECTION_DOWN : side;
}
ModelHow SceneFigures::poseOf(const ActorSo& a) const {
  const auto manner = manners.find(a.getId());
  return {.direction = manner == manners.end() ? sideOf(a) : manner->second.turn.shown,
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
  if (!brush.painting(standIn("thing", thing.getName().raw(), 0), at)) brush.made("herb", at, [side] { return drawHerb(int(side)); });
}
void SceneFigures::draw(Brush& brush, const ActorSo& a) const {
  const Rect at = seen.figureOf(a);
  // The actor's pictures may be wider than its square, and may already show its steps.
  const bool isPictured = sideOfPictures(a.getBodyModelId()) > 0;
  if (!brush.sees(isPictured ? at.grown(at.width) : at)) return;
  Brush figure = brush;
  const bool hops = actionOf(a) == Actions::Walk && !a.getRideState() && !isPictured;
  figure.move(at.x, at.y - (hops ? 3 * std::abs(std::sin(float(seen.time) * 11 + float(a.getId()))) : 0));
  if (a.getKind() == ACTOR_INTERACTIVE)
    drawThing(figure, a, at.width);
  else
    drawPerson(figure, a, at.width);
}
/// Draws a person: they flash when they are struck, are hardly visible when they hide, and fade in and out.
void SceneFigures::drawPerson(Brush& brush, const ActorSo& a, float side) const {
  constexpr double coming = 0.5;  // seconds
  const double there = isFading(a)            ? 1 - (seen.time - bodies.at(a.getId()).there) / decaying
                       : a.isMainPlayerType() ? 1
                                              : std::min(1.0, a.getAge() / coming);
  Brush body = brush.faded(a.HavaStatuBit(STATUS_INVISIBLE) ? 0.4 * there : there);
  drawChangingRide(body, a, side);
  const auto hit = struck.find(a.getId());
  if (hit == struck.end() || seen.time < hit->second || seen.time - hit->second > flash) return;
  Brush light = brush.asLight(1 - (seen.time - hit->second) / flash);
  drawChangingRide(light, a, side);
}
/// Fades from the old mount to the new one, or from and to being on foot.
void SceneFigures::drawChangingRide(Brush& brush, const ActorSo& a, float side) const {
  ModelHow pose = poseOf(a);
  const auto manner = manners.find(a.getId());
  const Ride ride = manner == manners.end() ? Ride{pose.rideId} : manner->second.ride;
  const double share = std::min(1.0, (seen.time - ride.since) / mounting);
  Brush coming = brush.faded(share), going = brush.faded(1 - share);
  drawModel(coming, a.getBodyModelId(), side, pose);
  if (share == 1) return;
  pose.rideId = ride.former;
  drawModel(going, a.getBodyModelId(), side, pose);
}

#pragma once
#include "core/run/controller.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/common/Events.h"
#include "qngame/world/Scene/view/SeenMap.h"

/// Draws all actors on the map: how they walk, mount, strike, are struck and fall.
class SceneFigures : public Owner {
 public:
  explicit SceneFigures(const SeenMap& seen);
  void draw(Brush& brush, const ActorSo& a) const;
  bool isAboutToFall(const ActorSo& a) const;  // whether it is dead, but the last blow hasn't been seen yet
  i64 lifeOf(const ActorSo& a) const;          // the life to show: until the actor is seen to fall, its life before the last blow
  bool isLying(const ActorSo& a) const;  // whether it has been seen to fall; never true for the player, who is drawn in front of the dead
  void noteMoves();                      // called in each frame
  void forget() {
    struck.clear();
    falls.clear();
    manners.clear();
    bodies.clear();
  }
  const auto& getBodies() const { return bodies; }  // dead actors on the map, and for a moment those that have just disappeared
  bool isFading(const ActorSo& body) const;         // whether this body has just disappeared from the map

 private:
  struct Body {
    ActorSo who;
    double lastOnMap;  // when the body was last there
  };
  using Moments = std::unordered_map<i64, double>;  // by role_id
  static constexpr double longAgo = -60;
  struct Ride {  // the mounts before and after the last change; 0: on foot
    i64 mount, former = 0;
    double since = longAgo;
  };
  struct Turn {
    Direction shown;
    double since;
  };
  struct Manner {  // the movements of an actor in view
    Ride ride;
    Turn turn;
    double moved = longAgo, seen = 0;  // moved: when it last moved; seen: when it was last in view
    i64 life = 0;                      // the last life that it had while it was alive
  };
  void onHurt(const Event::Hurt& e);
  void onKilled(const Event::Killed& e);
  void noteRide(Ride& ride, i64 mount) const;
  void noteTurn(Turn& turn, const ActorSo& a) const;
  void noteBody(const ActorSo& a);
  void noteBlow(Moments& moments, i64 victim, i64 attacker, double keptFor) const;
  void drawCreature(Brush& brush, const ActorSo& a, float side) const;
  void drawWithRide(Brush& brush, const ActorSo& a, float side) const;
  double ageOf(const ActorSo& a) const;
  bool gathers(const ActorSo& a) const;
  Actions actionOf(const ActorSo& a) const;
  Direction shownDirectionOf(const ActorSo& a) const;
  double clearnessOf(const ActorSo& a) const;
  ModelHow poseOf(const ActorSo& a) const;

  const SeenMap& seen;
  Moments struck, falls;                    // when actors are seen to be struck, and to fall
  std::unordered_map<i64, Manner> manners;  // by role_id
  std::unordered_map<i64, Body> bodies;     // by role_id
  double steppedAt = longAgo;               // when the player last took a step
};

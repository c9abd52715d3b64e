#pragma once
#include "core/run/controller.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/common/Events.h"
#include "qngame/world/Scene/view/SeenMap.h"

/// Draws everybody on the map as he moves: how he walks, mounts, strikes, is struck and falls.
class SceneFigures : public Owner {
 public:
  explicit SceneFigures(const SeenMap& seen);
  void draw(Brush& brush, const ActorSo& a) const;
  bool isAboutToFall(const ActorSo& a) const;  // what kills it is still on its way
  i64 lifeOf(const ActorSo& a) const;          // until then as it was before
  bool isLying(const ActorSo& a) const;        // has been seen to fall; the player stays in front
  void noteMoves();                            // in each frame
  void forget() { struck.clear(), falls.clear(), manners.clear(), bodies.clear(); }
  const auto& getBodies() const { return bodies; }  // of those who lie on the map, and for a moment of those who just did
  bool isFading(const ActorSo& body) const;

 private:
  struct Body {
    ActorSo who;
    double there;  // when last
  };
  using Moments = std::unordered_map<i64, double>;  // by role
  static constexpr double longAgo = -60;
  struct Ride {
    i64 now, former = 0;
    double since = longAgo;
  };
  struct Turn {
    Direction shown;
    double since;
  };
  struct Manner {  // of somebody in view
    Ride ride;
    Turn turn;
    double moved = longAgo, seen = 0;  // when last
    i64 life = 0;                      // the last that it had
  };
  void onHurt(const Event::Hurt& e);
  void onKilled(const Event::Killed& e);
  void noteRide(Ride& ride, i64 now) const;
  void noteTurn(Turn& turn, const ActorSo& a) const;
  void noteBody(const ActorSo& a);
  void note(Moments& moments, i64 role, i64 by, double seconds) const;
  void drawPerson(Brush& brush, const ActorSo& a, float side) const;
  void drawChangingRide(Brush& brush, const ActorSo& a, float side) const;
  double ageOf(const ActorSo& a) const;
  bool gathers(const ActorSo& a) const;
  Actions actionOf(const ActorSo& a) const;
  Direction sideOf(const ActorSo& a) const;
  ModelHow poseOf(const ActorSo& a) const;

  const SeenMap& seen;
  Moments struck, falls;
  std::unordered_map<i64, Manner> manners;  // by role
  std::unordered_map<i64, Body> bodies;     // by role
  double steppedAt = longAgo;               // the player, when last
};

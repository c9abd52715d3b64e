#pragma once
#include "qngame/shared/character/Spells.h"
#include "qngame/shared/common/Events.h"
#include "qngame/world/Scene/SceneController.h"

/// The spells that were cast a moment ago and are still seen.
class SpellsUnderway : public Owner {
 public:
  SpellsUnderway();
  void draw(Brush& brush, SpellSide side, const std::function<bool(Brush::Place to)>& isMeant = {}) const;
  /// Seconds until a blow that the server has just told is seen to hit; 0 for damage without a skill, such as poison.
  double strikesIn(i64 attacker, i64 victim) const;
  /// Seconds until the monster killed last is seen to lie there. Its loot, and all that is told of its end, wait for that.
  double fallEndsIn() const { return std::max(0., fallEnds - gameTime()); }

 private:
  struct Cast {
    i64 caster = 0;
    Spell spell{};
    double age = 0;
    i64 wearer = 0;  // whom it surrounds and follows; 0: nobody
  };
  void add(Cast cast);
  void onMap(const Event::MapChange&) {
    casts.clear();
    fallEnds = 0;
  }
  void onFrame(const Event::SceneFrame& e);
  void onCast(const Event::SkillCast& e);
  void onKilled(const Event::Killed& e);
  std::vector<Cast> casts;
  double fallEnds = 0;  // game time when the last monster lies there
};

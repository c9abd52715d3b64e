#pragma once
#include "qngame/shared/character/Spells.h"
#include "qngame/shared/common/Events.h"
#include "qngame/world/Scene/SceneController.h"

/// The spells that were cast a moment ago and can still be seen.
class SpellsUnderway : public Owner {
 public:
  SpellsUnderway();
  /// Draws one side of the spells. isWanted chooses spells by the place that they hit; without it, all are drawn.
  void draw(Brush& brush, SpellSide side, const std::function<bool(Brush::Place to)>& isWanted = {}) const;
  /// Seconds until the latest blow is seen to hit; 0 for damage without a skill, such as poison.
  double secondsToStrike(i64 attacker, i64 victim) const;
  /// Seconds until the last killed monster is seen to lie on the ground. Its loot, and all announcements of its death, wait for that.
  double fallEndsIn() const { return std::max(0., fallEnds - gameTime()); }

 private:
  struct Cast {
    i64 caster = 0;  // 0: secondsToStrike() ignores this spell
    Spell spell{};
    double age = 0;
    i64 wearer = 0;  // the actor whom it surrounds and follows; 0: none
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
  double fallEnds = 0;  // game time when the last killed monster lies on the ground
};

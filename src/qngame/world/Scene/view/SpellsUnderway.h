#pragma once
#include "qngame/shared/character/Spells.h"
#include "qngame/shared/common/Events.h"
#include "qngame/world/Scene/SceneController.h"

/// Whatever was cast a moment ago and is still seen.
class SpellsUnderway : public Owner {
 public:
  SpellsUnderway();
  void draw(Brush& brush, SpellSide side, const std::function<bool(Brush::Place to)>& isMeant = {}) const;
  /// A blow that the server has just told: seconds until it is seen to hit. 0 for what no skill does, like poison.
  double strikesIn(i64 attacker, i64 victim) const;
  /// Seconds until the last monster just killed is seen to lie there. What it leaves and what is told of its end wait for that.
  double fallEndsIn() const { return std::max(0., fallEnds - gameTime()); }

 private:
  struct Cast {
    i64 caster = 0;
    Spell spell{};
    double age = 0;
    i64 wearer = 0;  // whom it surrounds, wherever he goes
  };
  void add(Cast cast);
  void onMap(const Event::MapChange&) { casts.clear(), fallEnds = 0; }
  void onFrame(const Event::SceneFrame& e);
  void onCast(const Event::SkillCast& e);
  void onKilled(const Event::Killed& e);
  std::vector<Cast> casts;
  double fallEnds = 0;  // from this game time on
};

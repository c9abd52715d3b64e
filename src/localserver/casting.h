#pragma once
#include "localserver/combat.h"

namespace c2s {
struct attack;
}  // namespace c2s

/// What the player's skills do to those around.
class Casting : WorldPart {
 public:
  using WorldPart::WorldPart;
  void attack(const c2s::attack& m);
  void strikeByArtefact(i64 target);
  void passSecond();  // lasting effects do their harm, or end

 private:
  bool isShown(i64 skill) const;
  bool isInReach(const Being& enemy, i64 skill) const;
  void castOnEnemy(const Being& enemy, i64 skill);
  bool castOnSelf(i64 skill, MapCell at);  // false if the skill is meant for an enemy
  enum Healed { PlayerAndHero, AllCompanions };
  void heal(double share, Healed healed);
  void armourPlayerAndHero();
  void blink(MapCell towards);
  void layTrap(MapCell cell);
  void reviveNow(Being& fallen);
  void summon(i64 kind, std::string_view name);
  double strengthOfSummoned(i64 kind) const;
  void harmOverTime();
  bool isVictim(const Being& b) const;
  bool hits(i64 skill, MapCell enemy, MapCell cell) const;
  List victimsOf(i64 skill, MapCell enemy) const;
  void wound(i64 victim, i64 skill);
  void afflict(i64 victim, i64 skill);
  bool isCombined(i64 skill) const;
  void setAnger(i64 anger);
  bool useUpAnger();
  Combat combat{session};
};

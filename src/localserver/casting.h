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
  void burn();  // once a second: traps and poison

 private:
  bool castOnSelf(i64 skill);
  void mend();
  void blink();
  void layTrap(MapCell cell);
  void summon(i64 kind, std::string_view name);
  List hitBy(i64 skill, MapCell at) const;
  void wound(i64 victim, i64 skill);
  void afflict(i64 victim, i64 skill);
  bool isCombined(i64 skill) const;
  void setAnger(i64 anger);
  bool vent();
  Combat combat{session};
};

#pragma once
#include "localserver/worldpart.h"

struct Might;
struct Pool;
enum DamageType : int;

/// Blows, their harm and lasting effects, and what follows when somebody falls:
///   Combat(session).setStatus(id, STATUS_SLOW, seconds);
class Combat : public WorldPart {
 public:
  using WorldPart::hasStatus, WorldPart::WorldPart;
  Might mightOfBeing(const Being& b) const;
  void strike(Being& b, Being& victim, double harm = 1, i64 skill = 0);
  void hurt(Being& victim, i64 by, i64 damage, DamageType type);  // negative damage heals
  void keepLife(Being& b);         // to be called when the greatest life has changed: keeps the share that is left
  double drawMana(double wanted);  // lets mana absorb that much harm; returns how much it could absorb
  void stun(i64 victim);
  void setStatus(i64 role_id, i64 status, double seconds);
  void endStatus(i64 role_id, i64 status);
  bool worksNow(const Being& bearer, i64 ringSkill);
  void setEnemy(i64 id);  // the one whom the player fights; 0: nobody

 private:
  void outlaw(i64 attacker, const Being& victim);
  double draw(Pool& pool, double most, double recovery, double wanted);
  i64 withstand(const Being& victim, i64 blow);
  void drink(i64 by, const Being& victim, i64 blood);
  i64 frenzyOf(const Being& b, const Being& victim) const;
  void rouse(const Being& hero);
  void takeBubble(i64 from, i64 by);
  void scoreFall(Being& fighter, i64 by);
  void fall(Being& monster);
};

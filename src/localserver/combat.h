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
  static constexpr i64 nobody = 0;  // in place of a being's id
  Might mightOfBeing(const Being& b) const;
  void strike(Being& b, Being& victim, double times = 1, i64 skill = 0);  // times: how many times the harm of a plain blow
  void hurt(Being& victim, i64 by, i64 damage, DamageType type);          // negative damage heals
  void heal(Being& who, i64 life);
  void adaptLife(Being& b);  // to be called when the greatest life may have changed: keeps the share that is left
  void renewPools();         // adds the mana and the inner force that have come back since the last time, and shows them
  void stun(i64 victim);
  void setStatus(i64 role_id, i64 status, double seconds);
  void endStatus(i64 role_id, i64 status);
  bool worksNow(const Being& bearer, i64 ringSkill);  // decides by chance
  void setEnemy(i64 id);                              // the one whom the player fights; 0: nobody

 private:
  void outlaw(i64 attacker, const Being& victim);
  void refill(Pool& pool, double most, double recovery);
  void refillMana(const Might& player);
  void sendMana(const Might& player);
  void refillForce(bool hero, const Might& who);
  void sendForce(bool hero, const Might& who);
  double absorbByMana(double wanted);
  double absorbByForce(bool hero, double harm);
  i64 absorb(const Being& victim, i64 blow);
  void beginQuarrel(const Being& victim, const Being* attacker);
  void provoke(Being& victim, const Being* attacker);
  void suckBlood(i64 by, const Being& victim, i64 blood);
  i64 addedByFrenzy(const Being& b, const Being& victim) const;
  void rouse(const Being& hero);
  void takeBubble(i64 from, i64 by);
  void scoreFall(Being& fallen, i64 by);
  void fall(Being& victim, i64 by, const Being* attacker);
  void companionFell(Being& companion);
  void foeFell(Being& foe);
};

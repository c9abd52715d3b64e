#pragma once
#include "qngame/shared/character/Attributes.h"
#include "qngame/world/Scene/Actor.h"

struct Blow {
  i64 damage = 0;
  DamageType type = DAMAGE_NORMAL;
};

/// What somebody is worth in a fight, whoever it is: the attributes that windows show.
struct Might {
  Attributes has{};
  i64 job = 0;          // 0: a monster
  double strength = 1;  // the share of those attributes that he fights with
  double share(Attr percentage) const { return has[percentage] / 10000; }
  double life() const;
  double attack(double luck = 0.5) const;                       // from the least, 0, to the most, 1
  double defence(i64 attacker) const;                           // against that job
  double impact(const Might& victim, double luck = 0.5) const;  // of a usual blow
  Blow strike(const Might& victim, double skill) const;
};
/// How far somebody is: by levels until the first turn, then by turns.
constexpr double stature(i64 level, i64 turns) {
  constexpr i64 firstTurn = 80, last = 160;  // from there on each ten levels bring a turn
  return double(turns ? 100 + 10 * turns : level < firstTurn ? level : std::min(level / 10 * 10 + 30, last));
}
/// One that stands in the way of players of that stature. Rank: 0 ordinary, 1 elite, 2 boss.
Might mightOfMonster(double stature, i64 rank);
double odds(const Might& one, const Might& other);      // below 1: one falls first
constexpr double fairOdds = 0.4;                        // of a boss whom one beats with hero and potions, but not without a fight
double statureFor(const Might& player, double wanted);  // of bosses that he meets with those odds
/// What the player and the hero strike together.
Blow combine(const Might& player, const Blow& own, const Blow& hero, const Might& victim);

/// Inner force takes a share of each blow upon itself, until it is used up.
struct Force {
  double most, recovery, share;
};
Force forceOf(const Might& who);
/// What everybody has of it by himself, and what others raise: it keeps up with the monsters of his stature.
Attributes innerForceAt(double stature);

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
  double practice = 1;  // how much more his usual blow does than a plain one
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
/// How strong a monster is: whose equal, and how often the life of other bosses like it.
struct Build {
  double stature, life;
  Build(double stature, double life = 1) : stature(stature), life(life) {}
  auto operator<=>(const Build&) const = default;
};
/// One that stands in the way of players of that stature. Rank: 0 ordinary, 1 elite, 2 boss.
Might mightOfMonster(const Build& build, i64 rank);
double odds(const Might& one, const Might& other);   // by life and plain blows alone; below 1: one falls first
constexpr double fairOdds = 0.55;                    // of a boss whom one beats with hero and potions, but not without a fight
Build buildFor(const Might& player, double wanted);  // a boss whom he meets with those odds, all that counts in a fight included
/// What a duel, or a battle among people, leaves of each blow, so that equals have time to fight.
double easeOfDuel(const Might& player, double skill);
/// What the player and the hero strike together.
Blow combine(const Might& player, const Blow& own, const Blow& hero, const Might& victim);

/// Inner force takes a share of each blow upon itself, until it is used up.
struct Force {
  double most, recovery, share;
};
Force forceOf(const Might& who);
/// What everybody has of it by himself, and what others raise: it keeps up with the monsters of his stature.
Attributes innerForceAt(double stature);

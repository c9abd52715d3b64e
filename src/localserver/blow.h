#pragma once
#include "qngame/shared/character/Attributes.h"
#include "qngame/world/Scene/Actor.h"

struct Blow {
  i64 damage = 0;
  DamageType type = DAMAGE_NORMAL;
};

/// How strong somebody is in a fight, whether player, hero or monster: the attributes that windows show.
struct Might {
  Attributes has{};
  i64 job = 0;           // 0: a monster
  double scale = 1;      // in the fight, life, attack and defence are multiplied by it
  double usualHarm = 1;  // the harm of this fighter's usual blow, as a multiple of a plain blow's
  bool isPerson() const { return job != 0; }
  double share(Attr percentage) const { return has[percentage] / 10000; }  // 0.03 for 3%
  double life() const;
  double attack(double luck = 0.5) const;                       // luck: 0 for the weakest blow, 1 for the strongest
  double defence(i64 attackersJob) const;                       // attackersJob: 0 for monsters
  double impact(const Might& victim, double luck = 0.5) const;  // the harm of a plain blow
  Blow strike(const Might& victim, double skill) const;         // skill: how many times the harm of a plain blow it does
};
/// How far a character has come, as one number: by levels until the first turn of reincarnation, then by turns.
constexpr double stature(i64 level, i64 turns) {
  constexpr i64 levelOfFirstTurn = 80, statureOfSixTurns = 160;
  if (turns) return double(100 + 10 * turns);
  if (level < levelOfFirstTurn) return double(level);
  // From here on, each ten levels count as a turn for characters who haven't made any, but never as more than six turns.
  return double(std::min(level / 10 * 10 + 30, statureOfSixTurns));
}
/// How strong a monster is: the stature of players who are its equals, and its life as a multiple of what such monsters usually have.
struct Toughness {
  double stature, life;
  Toughness(double stature, double life = 1) : stature(stature), life(life) {}
  auto operator<=>(const Toughness&) const = default;
};
/// A monster for players of that stature. Rank: 0 ordinary, 1 elite, 2 boss.
Might mightOfMonster(const Toughness& toughness, i64 rank);
double odds(const Might& one, const Might& other);               // by life and plain blows alone; below 1: `one` falls before `other`
constexpr double fairOdds = 0.55;                                // odds against a boss that takes hero, potions and a fight to beat
Toughness toughnessFor(const Might& player, double wantedOdds);  // a boss against which the player has these odds, by all that counts
/// The share of each blow's harm that is left in a duel or a battle among players, so that equals have time to fight. `skill`: how many
/// times the harm of a plain blow their blows do.
double shareOfHarmInDuel(const Might& player, double skill);
/// The joint blow of player and hero.
Blow combine(const Might& player, const Blow& own, const Blow& hero, const Might& victim);

/// Inner force absorbs a share of each blow until it is used up.
struct Force {
  double most;      // how much harm it can absorb when it is full
  double recovery;  // how much of that comes back each second
  double share;     // the share of each blow that it absorbs
};
Force forceOf(const Might& who);
/// The inner force that everybody has by nature, and to which features add. It keeps up with the monsters for that stature.
Attributes innerForceAt(double stature);

#pragma once
#include <random>

#include "qngame/shared/character/Attributes.h"
#include "qngame/world/Scene/Actor.h"

struct Blow {
  i64 damage = 0;
  DamageType type = DAMAGE_NORMAL;
};

/// What somebody is worth in a fight, whoever it is.
struct Might {
  double life = 1, least = 0, most = 0, defence = 0;  // he attacks with something from least to most
  double cutting = 0;                                 // harm that no defence lessens
  double critical = 0, criticalHarm = 0;              // how often a blow is twice as hard, and what it adds then
  double deadly = 0, deadlyHarm = 0;                  // how often it adds that
  double hit = 0, flee = 0;
  double deepens = 0, derates = 0;  // shares by which he hurts more, and is hurt less
  double absorbs = 0;               // of each blow, up to a half

  Blow strike(const Might& victim, double skill, std::mt19937& dice) const;
  Might operator*(double share) const;  // somebody so much stronger
};
/// A player, a hero or a pet, by the attributes that windows show.
Might mightOf(const Attributes& shown, i64 job);
/// A monster by its level and rank: 0 ordinary, 1 elite, 2 boss.
Might mightOfMonster(i64 level, i64 rank);

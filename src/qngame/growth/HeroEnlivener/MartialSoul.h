#pragma once
#include "qngame/growth/HeroEnlivener/HeroEnlivenerConst.h"
#include "qngame/shared/growth/Step.h"
#include "qngame/shared/growth/TierStar.h"

/// What the soul's first skill adds at a certain level.
struct SoulBonus {
  double factor = 1;  // multiplies the damage that the soul can absorb
  i64 recovery = 0;   // how much more of the absorbed damage the soul recovers each second
};
SoulBonus soulBonusOf(i64 skillLevel);
struct SoulShield {
  double most = 0;      // how much damage the soul can absorb when it is full
  double recovery = 0;  // how much of that comes back each second
};
SoulShield soulShieldOf(const PlayerFacts& player, i64 skillLevel);

/// The hero's martial soul. Ten stars make a stage. Each star costs coins and needs a level of the player.
struct MartialSoul {
  struct Kind : GrowthKind {};
  static constexpr Kind kinds[] = {{{"HeroEnlivenerView", 100331000, OfHero}}};
  std::vector<Step> steps;  // always one
  std::vector<bool> books;  // whether the player owns the book of each skill
  bool asksStage = false;   // whether the next level needs a stage of the class change instead of a level
  explicit MartialSoul(const Grower& who, const Kind& kind = kinds[0]);
  bool operator==(const MartialSoul&) const = default;
};

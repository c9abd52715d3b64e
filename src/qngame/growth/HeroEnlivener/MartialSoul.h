#pragma once
#include "qngame/growth/HeroEnlivener/HeroEnlivenerConst.h"
#include "qngame/shared/growth/Step.h"
#include "qngame/shared/growth/TierStar.h"

/// What the soul's first skill adds at its level, 0: nothing.
struct SoulBonus {
  double factor = 1;  // multiplies the damage that the soul can take upon itself
  i64 recovery = 0;   // how much more of that comes back each second
};
SoulBonus soulBonusOf(i64 skillLevel);
struct SoulShield {
  double most = 0, recovery = 0;
};
SoulShield soulShieldOf(const PlayerFacts& player, i64 skillLevel);

/// The hero's martial soul: ten stars are a stage, each costs coins and asks a level of the player.
struct MartialSoul {
  struct Kind : GrowthKind {};
  static constexpr Kind kinds[] = {{{"HeroEnlivenerView", 100331000, true}}};
  std::vector<Step> steps;  // always one
  std::vector<bool> books;  // which of its skills' books the player has
  bool asksStage = false;   // the next level asks for a stage of the class change, not for a level
  MartialSoul(const Grower& who, const Kind&);
  bool operator==(const MartialSoul&) const = default;
};

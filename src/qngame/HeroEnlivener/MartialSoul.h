#pragma once
#include "qngame/HeroEnlivener/HeroEnlivenerConst.h"
#include "qngame/shared/growth/Step.h"
#include "qngame/shared/growth/TierStar.h"

/// The hero's martial soul: ten stars are a stage, each costs coins and asks a level of the player.
struct MartialSoul {
  struct Kind : GrowthKind {};
  static constexpr Kind kinds[] = {{{"HeroEnlivenerView", 100331000, true}}};
  std::vector<Step> steps;  // one
  std::vector<bool> books;  // which of its skills' books the player has
  MartialSoul(const Grower& who, const Kind&);
  bool operator==(const MartialSoul&) const = default;
};

#pragma once
#include "qngame/shared/growth/Step.h"

/// The god skills of the player's job, each learned from its book and then raised; then what the player casts with the hero, which rises
/// elsewhere.
struct GodSkills {
  struct Kind : GrowthKind {};
  static constexpr Kind kinds[] = {{{"GodskillView", 100101300}}};
  std::vector<Step> steps;  // by skill
  i64 combo = 0;            // its skill; 0: there is no hero
  GodSkills(const Grower& who, const Kind& kind);
  bool operator==(const GodSkills&) const = default;
};

/// The base skills as they are advanced.
struct SkillAdvances {
  struct Kind : GrowthKind {};
  static constexpr Kind kinds[] = {{{"SkillAdvenceView"}}};
  struct Advance : Step {
    bool IsCanAdcenceOne() const { return !top && cost().met(); }  // badges call, learned or not: the press says what it takes
    bool operator==(const Advance&) const = default;
  };
  std::vector<Advance> steps;
  SkillAdvances(const Grower& who, const Kind& kind);
  bool operator==(const SkillAdvances&) const = default;
};

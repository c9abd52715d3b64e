#pragma once
#include "qngame/shared/growth/Step.h"

/// The god skills of the player's job, each learned from its book and then raised. Behind them stands the skill that the player casts with
/// the hero, which is raised elsewhere.
struct GodSkills {
  struct Kind : GrowthKind {};
  static constexpr Kind kinds[] = {{{"GodskillView", 100101300}}};
  std::vector<Step> steps;  // their place: the skill
  i64 combo = 0;            // the skill that the player casts with the hero; 0: there is no hero
  GodSkills(const Grower& who, const Kind& kind);
  bool operator==(const GodSkills&) const = default;
};

/// The next advance of each base skill.
struct SkillAdvances {
  struct Kind : GrowthKind {};
  static constexpr Kind kinds[] = {{{"SkillAdvenceView"}}};
  struct Advance : Step {
    bool IsCanAdcenceOne() const { return !top && cost().met(); }  // badges call for unlearned skills, too; a press says what is missing
    bool operator==(const Advance&) const = default;
  };
  std::vector<Advance> steps;
  SkillAdvances(const Grower& who, const Kind& kind);
  bool operator==(const SkillAdvances&) const = default;
};

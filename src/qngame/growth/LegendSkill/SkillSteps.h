#pragma once
#include "qngame/shared/growth/Step.h"

/// The god skills of the player's job. Each is learned from a book and then raised. The list ends with the combined skill of player and
/// hero, which is raised on another page.
struct GodSkills {
  struct Kind : GrowthKind {};
  static constexpr Kind kinds[] = {{{"GodskillView", 100101300}}};
  std::vector<Step> steps;  // `place` is the skill's id
  i64 combo = 0;            // the combined skill of player and hero; 0 without a hero
  explicit GodSkills(const Grower& who, const Kind& kind = kinds[0]);
  bool operator==(const GodSkills&) const = default;
};

/// The next advance of each base skill.
struct SkillAdvances {
  struct Kind : GrowthKind {};
  static constexpr Kind kinds[] = {{{"SkillAdvenceView"}}};
  struct Advance : Step {
    /// Whether the badge is lit. This also holds for a skill that must be learned first: a press then says so.
    bool IsCanAdcenceOne() const { return !top && cost().met(); }
    bool operator==(const Advance&) const = default;
  };
  std::vector<Advance> steps;
  explicit SkillAdvances(const Grower& who, const Kind& kind = kinds[0]);
  bool operator==(const SkillAdvances&) const = default;
};

#pragma once
#include "qngame/growth/ForgingSystem/ForgingSuit.h"

constexpr i64 enhancementStone = 60020001;

/// Enhancement: stones raise the places where something is worn. An attempt may fail.
struct Enhancement {
  struct Kind : GrowthKind {
    PackageType worn;
    std::string_view caption;
    const ForgingSuit::Kind* suit;
  };
  static constexpr Kind kinds[] = {
      {{"EnhancedView", 100061110}, PACKAGE_TYPE_EQUIP_NORMAL, "主角装备列表", &ForgingSuit::kinds[0]},
      {{"HeroEnhancedView", 100062110, true}, PACKAGE_TYPE_HERO_ZSZB, "英雄装备列表", &ForgingSuit::kinds[1]},
  };
  struct Part : Step {
    Item item;     // without a type: nothing is worn there
    i64 rate = 0;  // the chance of the next attempt, in ten-thousandths
    bool operator==(const Part&) const = default;
  };
  std::vector<Part> steps;  // all ten places
  ForgingSuit suit;

  Enhancement(const Grower& who, const Kind& kind);
  bool operator==(const Enhancement&) const = default;
  const Part& first() const;  // the lowest that can be raised; if none can, the lowest that is worn and not at its top
  /// What a place gives at a level of 1 or more.
  static Attributes attributesOf(i64 place, i64 level, i64 job);
};

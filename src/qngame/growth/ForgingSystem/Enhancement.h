#pragma once
#include "qngame/growth/ForgingSystem/ForgingSuit.h"

constexpr i64 enhancementStone = 60020001;

/// Enhancement: stones raise the level of a place where equipment is worn. An attempt may fail: then the stones are lost, and the level
/// stays.
struct Enhancement {
  struct Kind : GrowthKind {
    PackageType worn;
    std::string_view caption;
    const ForgingSuit::Kind* suit;
  };
  static constexpr Kind kinds[] = {
      {{"EnhancedView", 100061110}, PACKAGE_TYPE_EQUIP_NORMAL, "主角装备列表", &ForgingSuit::kinds[ForgingSuit::Enhanced]},
      {{"HeroEnhancedView", 100062110, OfHero}, PACKAGE_TYPE_HERO_ZSZB, "英雄装备列表", &ForgingSuit::kinds[ForgingSuit::HeroEnhanced]},
  };
  struct Part : Step {
    Item item;     // without an item_type if nothing is worn there
    i64 rate = 0;  // the chance of the next attempt, in ten-thousandths
    bool operator==(const Part&) const = default;
  };
  std::vector<Part> steps;  // one for each of the ten places
  ForgingSuit suit;

  Enhancement(const Grower& who, const Kind& kind);
  bool operator==(const Enhancement&) const = default;
  /// The best part to enhance next: the lowest one that can be raised. If there is none, the lowest worn one below its top.
  const Part& bestToRaise() const;
  /// The attributes that a place gives at that level, which must be at least 1.
  static Attributes attributesOf(i64 place, i64 level, i64 job);
};

#pragma once
#include "qngame/growth/ForgingSystem/messages.h"
#include "qngame/shared/growth/Step.h"

/// Ten places with a level each, and the suit that they make.
struct PlaceLevels {
  const List& places;
  i64 suit;
  i64 at(i64 place) const { return valueAt(places, size_t(place - 1)); }
};
PlaceLevels enhancementOf(const Grower& who);
PlaceLevels infusionOf(const Grower& who);

/// What all places give together, once each of them has reached the level that the suit's next one asks.
struct ForgingSuit {
  struct Kind : GrowthKind {
    std::string_view table, title, condition;
    PlaceLevels (*levels)(const Grower&);
    PackageType worn;  // must be complete before the window counts; 0: whatever is worn
    void (*raise)();
  };
  static constexpr i64 size = 10;
  static constexpr std::string_view enhanced = "升级条件：全身装备强化+%s", infused = "升级条件：全身装备注灵等级达到%s";
  static constexpr Kind kinds[] = {
      {{"EnhancedSuitView", 100061110}, "AdditionSuitData", "强化套装", enhanced, enhancementOf, {}, [] { send<c2s::up_addition_suit>(); }},
      {{"HeroEnhancedSuitView", 100062110, true},
       "AdditionSuitData",
       "强化套装",
       enhanced,
       enhancementOf,
       {},
       [] { send<c2s::hero_up_addition_suit>(); }},
      {{"SpiritSuitView", 100061120},
       "InfuseSuitData",
       "注灵套装",
       infused,
       infusionOf,
       PACKAGE_TYPE_EQUIP_NORMAL,
       [] { send<c2s::active_infuse_level_attr>(); }},
      {{"HeroSpiritSuitView", 0, true},
       "InfuseSuitData",
       "注灵套装",
       infused,
       infusionOf,
       PACKAGE_TYPE_HERO_ZSZB,
       [] { send<c2s::hero_up_infuse_suit>(); }},
  };
  std::vector<Step> steps;  // one
  i64 req_level = 0, reached = 0;

  ForgingSuit(const Grower& who, const Kind& kind);
  bool operator==(const ForgingSuit&) const = default;
};

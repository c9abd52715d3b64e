#pragma once
#include "qngame/growth/ForgingSystem/messages.h"
#include "qngame/shared/growth/Step.h"

/// The levels of the ten places where equipment is worn, and the level of their suit.
struct PlaceLevels {
  const List& places;
  i64 suit;
  i64 at(i64 place) const { return valueAt(places, size_t(place - 1)); }
};
PlaceLevels enhancementOf(const Grower& who);
PlaceLevels infusionOf(const Grower& who);

/// A craft that raises places rather than pieces, so that a new piece keeps the level of its place.
struct SuitCraft {
  std::string_view table, title, condition, lack;
  PlaceLevels (*levels)(const Grower&);
  void (*raiseSuit)(bool hero);
  std::string_view level = "Lv.%s";
  std::string_view atTop{};      // what stands in place of the condition once the suit has its highest level
  bool isLevelColoured = false;  // whether the level that the condition names is green
  bool countsWorn = false;       // whether the suit needs a worn piece in every place
};
inline constexpr SuitCraft enhancing{.table = "AdditionSuitData",
                                     .title = "强化套装",
                                     .condition = "升级条件：全身装备强化+%s",
                                     .lack = "强化装备数量不足",
                                     .levels = enhancementOf,
                                     .raiseSuit = [](bool hero) {
                                       if (hero)
                                         send<c2s::hero_up_addition_suit>();
                                       else
                                         send<c2s::up_addition_suit>();
                                     }};
inline constexpr SuitCraft infusing{.table = "InfuseSuitData",
                                    .title = "注灵套装",
                                    .condition = "升级条件：全身装备注灵等级达到%s",
                                    .lack = "注灵装备数量不足",
                                    .levels = infusionOf,
                                    .raiseSuit =
                                        [](bool hero) {
                                          if (hero)
                                            send<c2s::hero_up_infuse_suit>();
                                          else
                                            send<c2s::active_infuse_level_attr>();
                                        },
                                    .level = "lv.%s",
                                    .atTop = "<font color=#ff0000>已满级</font>",
                                    .isLevelColoured = true,
                                    .countsWorn = true};

/// The suit of all ten places. For each of its levels, all places must have reached a certain level.
struct ForgingSuit {
  struct Kind : GrowthKind {
    const SuitCraft& craft;
  };
  static constexpr i64 size = 10;
  enum Index { Enhanced, HeroEnhanced, Infused, HeroInfused };  // of `kinds`
  static constexpr Kind kinds[] = {
      {{"EnhancedSuitView", 100061110}, enhancing},
      {{"HeroEnhancedSuitView", 100062110, OfHero}, enhancing},
      {{"SpiritSuitView", 100061120}, infusing},
      {{"HeroSpiritSuitView", 100062120, OfHero}, infusing},
  };
  std::vector<Step> steps;  // always one
  i64 req_level = 0;
  i64 counted = 0;  // how many places have reached req_level; 0 if the suit needs worn pieces and one is missing

  ForgingSuit(const Grower& who, const Kind& kind);
  bool operator==(const ForgingSuit&) const = default;
  bool isWhole() const { return counted >= size; }
};

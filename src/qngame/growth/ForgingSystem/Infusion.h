#pragma once
#include "qngame/growth/ForgingSystem/ForgingSuit.h"

constexpr i64 spiritStone = 60280001;

/// Spirit infusion: stones and money raise the level of a place where equipment is worn.
struct Infusion {
  struct Kind : GrowthKind {
    PackageType worn;
    Money money;
    std::string_view caption;
    const ForgingSuit::Kind* suit;
  };
  static constexpr Kind kinds[] = {
      {{"SpiritInjectionView", 100061120}, PACKAGE_TYPE_EQUIP_NORMAL, YuanBao, "主角装备列表", &ForgingSuit::kinds[ForgingSuit::Infused]},
      {{"HeroSpiritInjectionView", 100062120, OfHero},
       PACKAGE_TYPE_HERO_ZSZB,
       GoldCoin,
       "英雄装备列表",
       &ForgingSuit::kinds[ForgingSuit::HeroInfused]},
  };
  struct Grid : Step {
    Item item;
    bool operator==(const Grid&) const = default;
  };
  std::vector<Grid> steps;  // never empty: if nothing is worn, a single step with place 0
  ForgingSuit suit;

  Infusion(const Grower& who, const Kind& kind);
  bool operator==(const Infusion&) const = default;
};

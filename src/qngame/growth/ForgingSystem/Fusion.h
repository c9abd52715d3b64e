#pragma once
#include "qngame/growth/ForgingSystem/messages.h"
#include "qngame/shared/growth/Step.h"

/// Fusion: a worn piece gets stronger by using up copies of itself. The copies must never have been fused.
struct Fusion {
  struct Kind : GrowthKind {
    PackageType worn;
  };
  static constexpr Kind kinds[] = {
      {{"EquipmentFusionView", 100061200}, PACKAGE_TYPE_EQUIP_NORMAL},
      {{"HeroFusionView", 100062200, OfHero}, PACKAGE_TYPE_HERO_ZSZB},
  };
  static constexpr i64 maxLevel = 3;
  struct Piece : Step {
    Item item;
    i64 copyType = 0;  // item type of its copies; a dragon-slayer piece needs copies of the piece that it carries
    List copies;       // item ids of the copies in the bag
    bool operator==(const Piece&) const = default;
    Item fused() const;  // the piece after its next fusion
  };
  std::vector<Piece> steps;  // never empty: if nothing can be fused, a single step without an item
  bool hasFinished = false;  // whether a worn piece has the highest fusion level already

  Fusion(const Grower& who, const Kind& kind);
  bool operator==(const Fusion&) const = default;
  /// Item ids of the copies in the bag that will be used up if each worn piece of the player and the hero is fused once.
  static List wantedCopies(const PlayerFacts& player);
  /// Whether a worn piece can use the item as a copy.
  static bool checkTheItemIsCanFusion(const Grower& who, const Item& item, PackageType worn = PACKAGE_TYPE_EQUIP_NORMAL);
};

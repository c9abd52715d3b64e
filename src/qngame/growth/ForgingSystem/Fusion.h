#pragma once
#include "qngame/growth/ForgingSystem/messages.h"
#include "qngame/shared/growth/Step.h"

/// Fusion: a worn piece takes in copies of itself that were never fused.
struct Fusion {
  struct Kind : GrowthKind {
    PackageType worn;
  };
  static constexpr Kind kinds[] = {
      {{"EquipmentFusionView", 100061200}, PACKAGE_TYPE_EQUIP_NORMAL},
      {{"HeroFusionView", 100062200, true}, PACKAGE_TYPE_HERO_ZSZB},
  };
  static constexpr i64 maxLevel = 3;
  struct Piece : Step {
    Item item;
    i64 copied = 0;  // the type of its copies: a dragon-slayer piece fuses as the one that it carries
    List copies;     // ids of those in the bag
    bool operator==(const Piece&) const = default;
    Item fused() const;  // the piece as the fusion will make it
  };
  std::vector<Piece> steps;  // while nothing can be fused, a single one without an item

  Fusion(const Grower& who, const Kind& kind);
  bool operator==(const Fusion&) const = default;
  /// Which items of the bag the next fusions of all that player and hero wear take in: as many as they need, and no more.
  static List wantedCopies(const PlayerFacts& player);
  /// Whether an item would do as a copy for something that is worn.
  static bool checkTheItemIsCanFusion(const Grower& who, const Item& item, PackageType worn = PACKAGE_TYPE_EQUIP_NORMAL);
};

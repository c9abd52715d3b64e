#pragma once
#include "qngame/shared/common/Item.h"

/// Runes come in four kinds of six slots. The item type contains kind, slot and quality. Each single rune has a level of its own.
struct RuneType {
  i64 kind, slot, quality;
  static constexpr RuneType of(i64 item_type) { return {item_type / 1000000 - 30, item_type / 10000 % 10, item_type / 10 % 10}; }
  constexpr i64 type() const { return (30 + kind) * 1000000 + slot * 10000 + quality * 10; }
};
constexpr i64 runeKinds = 4, runeSlots = 6;
constexpr i64 runeEssence = 33;  // the FeatureMoney with which runes are raised
constexpr PackageType runePackage(i64 kind) { return PackageType(PACKAGE_TYPE_RUNE_QL + kind - 1); }
bool isRune(i64 item_type);
i64 runeLevel(const Item& rune);  // 1 if it was never raised

/// What it costs to raise a rune to this level from the one below, and by how many ten-thousandths the level raises its attributes.
struct FuWenUpLevelData {
  i64 type, quality, level, req_data, inc_base;
};
Found<FuWenUpLevelData> getRuneLevel(const RuneType& rune, i64 level);  // nothing beyond the highest level
double runeTimes(const RuneType& rune, i64 level);                      // the factor by which the level multiplies the rune's attributes
i64 getRuneRecycling(const Item& rune);                                 // the essence that its levels have cost

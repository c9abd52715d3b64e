#pragma once
#include "qngame/growth/HeroEnlivener/HeroEnlivenerConst.h"
#include "qngame/shared/growth/Step.h"

/// The martial soul wears bones, eight parts in each of ten stages. A worn bone can be cast, which raises it up to level 10 * stage.
struct BoneLevels {
  Numbers levels;  // casting levels, by stage * 100 + part
  static i64 keyOf(i64 stage, i64 part) { return stage * 100 + part; }
  static i64 stageOf(i64 key) { return key / 100; }
  static i64 partOf(i64 key) { return key % 100; }
};
struct SoulBone {
  i64 part = 0;
  Item worn{};  // without an item_type if nothing is worn
  Step step{};  // its next casting
  bool isWorn() const { return worn.item_type; }
  bool isCastable() const { return isWorn() && step.isReady(); }
  bool operator==(const SoulBone&) const = default;
  bool isSame(const SoulBone& o) const { return part == o.part; }
};
std::vector<SoulBone> getSoulBones(const PlayerFacts& player, i64 stage);  // the eight bones of that stage
bool hasCastable(const PlayerFacts& player, i64 stage);
std::optional<i64> getHighestCastable(const PlayerFacts& player);  // the highest stage with a bone that can be cast now

PackageType getSoulBoneEquipPackageByEquipStage(i64 stage);
bool getSoulBoneEquipIsCanUnlockByStage(const PlayerFacts& player, i64 stage);  // true for the first three; others need the whole set below
std::optional<i64> getUnPutOnSuitLowestStage(const PlayerFacts& player);        // the lowest stage without a complete set

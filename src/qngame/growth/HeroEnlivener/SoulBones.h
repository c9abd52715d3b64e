#pragma once
#include "qngame/growth/HeroEnlivener/HeroEnlivenerConst.h"
#include "qngame/shared/growth/Step.h"

/// The soul wears bones in ten stages of eight parts. What is worn can be cast, each piece up to ten levels for its stage.
struct BoneLevels {
  Numbers levels;  // by stage * 100 + part
  static i64 keyOf(i64 stage, i64 part) { return stage * 100 + part; }
};
struct SoulBone {
  i64 part = 0;
  Item worn{};  // without a type: nothing
  Step step{};  // the next casting
  bool isWorn() const { return worn.item_type; }
  bool isCastable() const { return isWorn() && step.isReady(); }
  bool operator==(const SoulBone&) const = default;
  bool isSame(const SoulBone& o) const { return part == o.part; }
};
std::vector<SoulBone> getSoulBones(const PlayerFacts& player, i64 stage);  // all eight
bool hasCastable(const PlayerFacts& player, i64 stage);
std::optional<i64> getHighestCastable(const PlayerFacts& player);  // stage

PackageType getSoulBoneEquipPackageByEquipStage(i64 stage);
bool getSoulBoneEquipIsCanUnlockByStage(const PlayerFacts& player, i64 stage);  // the set below it is complete
std::optional<i64> getUnPutOnSuitLowestStage(const PlayerFacts& player);        // the lowest stage without a complete set

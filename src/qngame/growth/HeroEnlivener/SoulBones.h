#pragma once
#include "qngame/growth/HeroEnlivener/HeroEnlivenerConst.h"
#include "qngame/shared/growth/Step.h"

/// The soul wears bones: eight parts in each of ten stages. A worn bone can be cast, up to a level of ten times its stage.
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
std::vector<SoulBone> getSoulBones(const PlayerFacts& player, i64 stage);  // all eight of the stage
bool hasCastable(const PlayerFacts& player, i64 stage);
std::optional<i64> getHighestCastable(const PlayerFacts& player);  // the highest stage with a bone that can be cast

PackageType getSoulBoneEquipPackageByEquipStage(i64 stage);
bool getSoulBoneEquipIsCanUnlockByStage(const PlayerFacts& player, i64 stage);  // false: the set of the stage below is incomplete
std::optional<i64> getUnPutOnSuitLowestStage(const PlayerFacts& player);        // the lowest stage without a complete set

#pragma once
#include "qngame/shared/common/Guides.h"
#include "qngame/shared/growth/Step.h"

struct JingjieData {
  i64 level, req_user_combat, req_hero_combat, req_item_type, req_item_num, attribute_id, look;
};
/// Three levels of the realm (境界) make a stage (重). Players know the levels of a stage as its layers (层).
constexpr i64 levelsOfStage = 3;
constexpr i64 realmStageOf(i64 level) { return (level + levelsOfStage - 1) / levelsOfStage; }  // 0 before the first breakthrough
constexpr i64 layerOf(i64 level) { return (level + levelsOfStage - 1) % levelsOfStage + 1; }   // from 1 on
constexpr i64 firstLevelOf(i64 stage) { return (stage - 1) * levelsOfStage + 1; }

/// A realm is a rank that the player and the hero reach by breakthroughs. Each breakthrough costs an item and needs enough combat power.
struct Breakthrough {
  struct Kind : GrowthKind {
    i64 JingjieData::* required;  // the column with the combat power that is needed
    std::string_view power;       // what the page calls that power
    i64 guide;
    int preview;  // as in Open::JingJiePreview
  };
  static constexpr Kind kinds[] = {
      {{"JingJieView", 100161000}, &JingjieData::req_user_combat, "角色战力", NoviceConst::guide_role_jingjie, 1},
      {{"HeroJingJieView", 100187000, OfHero}, &JingjieData::req_hero_combat, "英雄战力", NoviceConst::guide_hero_jingjie, 2},
      {{"HeroRealmView", 0, OfHero}, &JingjieData::req_hero_combat, "英雄战力", NoviceConst::guide_hero_jingjie, 2},
  };
  std::vector<Step> steps;  // always one, which needs the item first, then the power

  Breakthrough(const Grower& who, const Kind& kind);
  bool operator==(const Breakthrough&) const = default;
};

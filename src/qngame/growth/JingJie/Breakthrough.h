#pragma once
#include "qngame/shared/common/Guides.h"
#include "qngame/shared/growth/Step.h"

struct JingjieData {
  i64 level, req_user_combat, req_hero_combat, req_item_type, req_item_num, attribute_id, look;
};
/// A realm is a rank that the player and the hero reach by breakthroughs. Each breakthrough costs an item and needs enough combat power.
struct Breakthrough {
  struct Kind : GrowthKind {
    i64 JingjieData::* required;
    std::string_view power;
    i64 guide;
    int preview;
  };
  static constexpr Kind kinds[] = {
      {{"JingJieView", 100161000}, &JingjieData::req_user_combat, "角色战力", NoviceConst::guide_role_jingjie, 1},
      {{"HeroJingJieView", 100187000, true}, &JingjieData::req_hero_combat, "英雄战力", NoviceConst::guide_hero_jingjie, 2},
      {{"HeroRealmView", 0, true}, &JingjieData::req_hero_combat, "英雄战力", NoviceConst::guide_hero_jingjie, 2},
  };
  std::vector<Step> steps;  // always one, which needs the item first, then the power

  Breakthrough(const Grower& who, const Kind& kind);
  bool operator==(const Breakthrough&) const = default;
};

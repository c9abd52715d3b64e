#pragma once
#include "core/net/message.h"
#include "qngame/shared/common/GameConsts.h"

constexpr PackageType PACKAGE_TYPE_MEDAL{40};  // holds the worn medal

namespace c2s {
struct up_achieve_medal_level {};
struct up_achievement_level {};
struct take_achievement_stage_prize {
  i64 level;
};
struct take_achievement_task_prize {
  i64 chapter;
  List sub_types;
};
struct fuwen_wear {
  i64 package_type, slot, item_id;
};
struct fuwen_unwear {
  i64 package_type, slot;
};
struct fuwen_up_level {
  i64 package_type, slot;
};
}  // namespace c2s

struct UpMedalLevelData;
namespace Open {
struct AchievementDesc {
  Found<UpMedalLevelData> condition{};  // none: the first condition of the next medal
};
struct AchievementTarget {
  i64 chapter = 0;  // 0: the first chapter that has a prize to take
};
}  // namespace Open

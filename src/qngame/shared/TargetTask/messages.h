#pragma once
#include "core/net/message.h"
#include "qngame/shared/common/GameConsts.h"

/// Whose goals the server counts, as it says with each change.
enum TargetSystem : int { TARGET_TASK_SYS_VIP = 1, TARGET_TASK_SYS_CHANGE_JOB, TARGET_TASK_SYS_ACHIEVE };

constexpr ModuleType MODULE_TYPE_LOGIN_DAYS{10};
constexpr int LOGIN_DAYS_TOTAL = 1;
/// Keys of MODULE_TYPE_COMMON_COUNT: what is counted for ever. Beyond 1000 stand quick purchases of the day, by what was bought.
enum CommonCount : int {
  BoxesOpened = 1,
  MapsDug,
  Bought,
  BowlsOpened = 5,
  HighDrops = 10,
  GoldenMaps = 12,
  Exchanged,
  ExperienceJades,
};
constexpr int huntsInAll = 1000;  // of MODULE_TYPE_RXQB_DATA

namespace s2c {
struct count_type_info {  // the server counts for goals of that system, and has counted on
  static constexpr MsgId id{10224};
  i64 system, req_type;
};
struct online_today {  // so many seconds when it was told, and more since
  i64 seconds = 0, told = 0;
  i64 at(double now) const { return told ? seconds + i64(now) - told : 0; }
};
}  // namespace s2c

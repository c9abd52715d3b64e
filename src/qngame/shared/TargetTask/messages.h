#pragma once
#include "core/net/message.h"
#include "qngame/shared/common/GameConsts.h"

/// The systems whose goals the server counts. With each count it names one, in count_type_info.
enum TargetSystem : int { TARGET_TASK_SYS_VIP = 1, TARGET_TASK_SYS_CHANGE_JOB, TARGET_TASK_SYS_ACHIEVE };

constexpr ModuleType MODULE_TYPE_LOGIN_DAYS{10};
constexpr int LOGIN_DAYS_TOTAL = 1;
/// Keys of MODULE_TYPE_COMMON_COUNT for what is counted for ever. Those from 1000 on are item types, with how many were bought today by
/// quick purchase.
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
constexpr int huntsInAll = 1000;  // key of MODULE_TYPE_RXQB_DATA: how often the player has ever hunted for treasure

namespace s2c {
struct count_type_info {  // the server has counted something for a goal of that system
  static constexpr MsgId id{10224};
  i64 system, req_type;
};
struct online_today {  // how long the player had been online today when the server sent it; `told`: that moment, 0 before the first time
  i64 seconds = 0, told = 0;
  i64 at(double now) const { return told ? seconds + i64(now) - told : 0; }
};
}  // namespace s2c

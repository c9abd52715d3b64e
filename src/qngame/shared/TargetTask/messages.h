#pragma once
#include "core/net/message.h"
#include "qngame/shared/common/GameConsts.h"

/// The systems whose goals the server counts. After each count, count_type_info names the system.
enum TargetSystem : int { TARGET_TASK_SYS_VIP = 1, TARGET_TASK_SYS_CHANGE_JOB, TARGET_TASK_SYS_ACHIEVE };

constexpr ModuleType MODULE_TYPE_LOGIN_DAYS{10};
constexpr int LOGIN_DAYS_TOTAL = 1;
/// Keys of MODULE_TYPE_COMMON_COUNT for counts that never go back to 0. Keys from 1000 on are item types, with how many of them were bought
/// today by quick purchase.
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
constexpr int trainingSpent = 214;  // key of MODULE_TYPE_ACHIEVEMENT: how many drill points the player has ever spent
constexpr int huntsInAll = 1000;    // key of MODULE_TYPE_RXQB_DATA: how often the player has ever hunted for treasure

namespace s2c {
struct count_type_info {  // the server has counted something for a goal of that system
  static constexpr MsgId id{10224};
  i64 system, req_type;
};
struct online_today {
  i64 seconds = 0;  // how long the player had been online today when the server sent this
  i64 told = 0;     // the moment when the server sent this; 0: not yet
  i64 at(double now) const { return told ? seconds + i64(now) - told : 0; }  // the seconds online today at a later moment
};
}  // namespace s2c

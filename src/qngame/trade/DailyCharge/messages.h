#pragma once
#include "core/net/message.h"
#include "qngame/shared/common/GameConsts.h"

constexpr ModuleType MODULE_TYPE_DAILY_CHARGE{35};
enum DailyChargeKey : int {
  DAILY_CHARGE_DATE = 1,  // the day to which the next number belongs
  DAILY_CHARGE_TAKEN,     // a bit for each prize that was taken
};

namespace c2s {
struct take_daily_charge {
  i64 id;
};
}  // namespace c2s

/*
 * Lets the client claim one daily prize by the id of its row.
 */
#pragma once
#include "core/net/message.h"
#include "qngame/shared/common/GameConsts.h"

constexpr ModuleType MODULE_TYPE_DAILY_CHARGE{35};

namespace c2s {
struct take_daily_charge {
  i64 id;
};
}  // namespace c2s

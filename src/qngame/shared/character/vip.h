#pragma once
#include "core/data/config.h"

/// The levels of the paid membership.
struct VipPrivilegeData {
  i64 vip_level, deposit;  // hundredths of a yuan, like the score
};
i64 vipLevelOf(i64 score);

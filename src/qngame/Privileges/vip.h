#pragma once
#include "core/data/config.h"

/// The levels of the paid membership.
struct VipPrivilegeData {
  i64 vip_level, deposit;  // hundredths of a yuan, like the score
};
i64 vipLevelOf(i64 score);
/// Keys of MODULE_TYPE_CHARGE_TYPE_6: the date of the last limited pack, and how many were bought on it.
enum LimitedPacks : int { PACKS_DAY = 1, PACKS_BOUGHT };

#include "qngame/shared/character/vip.h"

i64 vipLevelOf(i64 score) {
  i64 level = 0;
  for (auto& row : table<VipPrivilegeData>().all())
    if (row.deposit <= score) level = std::max(level, row.vip_level);
  return level;
}

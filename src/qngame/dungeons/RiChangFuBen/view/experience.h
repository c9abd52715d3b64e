#pragma once
#include "qngame/dungeons/RiChangFuBen/RiChangFuBenController.h"
#include "qngame/shared/character/CharacterData.h"

/// What the windows of the experience dungeon share.
inline RiChangFuBenController& fuben() { return the<RiChangFuBenController>(); }
inline i64 expCopy(ExpCopy key) { return the<MainPlayData>().getModuleData(MODULE_TYPE_EXP_COPY, key); }
inline i64 expOf(i64 floor) {
  const auto row = table<ExpFuBenData>().find(floor);
  return row ? row->total_exp : 0;
}
/// A VIP level that gives more runs than the levels below it, and the number of its runs a day.
struct VipDay {
  i64 level, runs;
  bool operator==(const VipDay&) const = default;
};
inline std::vector<VipDay> vipDays() {
  std::vector<VipDay> days;
  for (auto& row : table<VipRuns>("VipPrivilegeData").all()) {
    const i64 runs = RiChangFuBenConst::freeExpRuns + vipTimes(row.vip_level, &VipRuns::exp_fuben_times);
    if (days.empty() || runs > days.back().runs) days.push_back({row.vip_level, runs});
  }
  return days;
}

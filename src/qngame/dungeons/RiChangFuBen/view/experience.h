#pragma once
#include "qngame/dungeons/RiChangFuBen/RiChangFuBenController.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/world/Task/taskController.h"

/// Functions that several windows of the experience dungeon use.
inline RiChangFuBenController& fuben() { return the<RiChangFuBenController>(); }
inline i64 expCopy(ExpCopy key) { return the<MainPlayData>().getModuleData(MODULE_TYPE_EXP_COPY, key); }
inline i64 expOf(i64 floor) {
  const auto row = table<ExpFuBenData>().find(floor);
  return row ? row->total_exp : 0;
}
/// Chooses what the dungeon's NPC offers first: the fight for the next floor.
inline void enterNextFloor() {
  constexpr i64 firstOffer = 1;  // not the number of a task, though the request is the same
  the<taskController>().send_task_event(firstOffer);
}
/// A VIP level that gives more runs than the levels below it, and the number of its runs a day.
struct VipDay {
  i64 level, runs;
  bool operator==(const VipDay&) const = default;
};
inline std::vector<VipDay> vipDays() {  // for each VIP level that gives more runs than the levels below it
  std::vector<VipDay> days;
  for (auto& row : table<VipRuns>("VipPrivilegeData").all()) {
    const i64 runs = RiChangFuBenConst::freeExpRuns + vipTimes(row.vip_level, &VipRuns::exp_fuben_times);
    if (days.empty() || runs > days.back().runs) days.push_back({row.vip_level, runs});
  }
  return days;
}

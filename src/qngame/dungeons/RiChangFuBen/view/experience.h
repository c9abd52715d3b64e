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
/// The floors that a page shows at once: so many from `first` on or, near the end, the last ones.
inline std::vector<i64> floorsInSight(i64 first, i64 inSight, i64 floorCount) {
  first = within(first, 1, floorCount - inSight + 1);
  std::vector<i64> floors;
  for (i64 floor = first; floor < first + inSight; ++floor) floors.push_back(floor);
  return floors;
}
/// Chooses what the dungeon's NPC offers first: the fight for the next floor.
inline void enterNextFloor() {
  constexpr i64 firstOffer = 1;  // not the number of a task, though the request is the same
  the<taskController>().send_task_event(firstOffer);
}
/// How many runs a day a VIP level gives.
struct RunsOfVipLevel {
  i64 level, runs;
  bool operator==(const RunsOfVipLevel&) const = default;
};
/// Lists the VIP levels that give more runs than the levels below them.
inline std::vector<RunsOfVipLevel> runsByVipLevel() {
  std::vector<RunsOfVipLevel> steps;
  for (auto& row : table<VipRuns>("VipPrivilegeData").all()) {
    const i64 runs = RiChangFuBenConst::freeExpRuns + vipTimes(row.vip_level, &VipRuns::exp_fuben_times);
    if (runs > (steps.empty() ? RiChangFuBenConst::freeExpRuns : steps.back().runs)) steps.push_back({row.vip_level, runs});
  }
  return steps;
}

/*
 * Builds the steps for the souls, removes those without a formula, and puts materials first. If
 * none remain, one refusing step keeps the list from being empty.
 */
#include "qngame/growth/PanGu/GodSouls.h"

GodSouls::GodSouls(const Grower& who, const Kind&)
    : steps(stepsOfPlaces(who, ITEM_SORT_PG_SH, PACKAGE_TYPE_PG_SH, std::ssize(godSoulPlaces))) {
  std::erase_if(steps, [](auto& step) { return step.top && !step.isWorn(); });  // there is no formula for this soul
  for (auto& step : steps) {
    step.nameWhatIsLacking();
    std::ranges::stable_partition(step.demands, [](auto& d) { return d.itemtype && !isMoney(d.itemtype); });  // materials first
  }
  if (!steps.empty()) return;
  steps.emplace_back();
  steps.back().refuses("未找到合成配置");
}

/*
 * Builds the single step from the current god power level to the next: the table row for level + 1
 * gives its price and samsara demand, and without such a row the step ends.
 */
#include "qngame/growth/PanGu/GodPower.h"

#include "core/data/config.h"
#include "qngame/growth/Lunhui/messages.h"

GodPower::GodPower(const Grower& who, const Kind&) : samsara(who.player.numbers(MODULE_TYPE_SAMSARA)[SAMSARA_LEVEL]) {
  const i64 level = who.player.numbers(MODULE_TYPE_GOD_POWER)[GOD_POWER_LEVEL];
  Step step{.place = 1, .level = level};
  if (const auto next = table<GodPowerData>().find(level + 1)) {
    step.takes(who, next->req_item_type, next->req_item_num);
    step.demands.push_back({.have = samsara, .need = next->req_lh_level, .refusal = "轮回等级不足"});
  } else {
    step.ends("已满级");
  }
  steps.push_back(std::move(step));
}

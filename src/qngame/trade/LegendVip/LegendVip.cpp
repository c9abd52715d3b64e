#include "qngame/trade/LegendVip/LegendVip.h"

#include <set>

#include "core/ui/reddot.h"
#include "qngame/shared/TargetTask/Targets.h"
#include "qngame/trade/LegendVip/LegendVipController.h"

static const Controller<LegendVipController> controller{164};

LegendVipController::LegendVipController() {
  redDots<&LegendVipController::getLegendVipCanUpdate, &LegendVipController::getLegendVipCanGet>(this);
}
LegendVip::LegendVip(const PlayerFacts& who)
    : level(who.numbers(MODULE_TYPE_LEGEND_VIP)[LEGEND_VIP_LEVEL]),
      top(i64(table<LegendVipData>().size())),
      prestige(who.numbers(MODULE_TYPE_LEGEND_VIP)[LEGEND_VIP_PRESTIGE]) {}

/// How many stages of this kind of goal the player has claimed.
static i64 countClaimed(const PlayerFacts& who, i64 chapter, i64 kind) {
  const i64 stages = who.numbers(MODULE_TYPE_LEGEND_TASK)[claimedStages(chapter, kind)];
  return std::max<i64>(0, stages);  // only a faulty server sends less
}
static std::vector<Prestige::Target> targetsOf(const PlayerFacts& who, i64 chapter) {
  std::map<i64, std::vector<const LegendTaskData*>> kinds;  // stages by sub_type
  for (auto& row : table<LegendTaskData>().group(chapter)) kinds[row.sub_type].push_back(&row);
  std::vector<Prestige::Target> targets;
  for (auto& [kind, stages] : kinds) {
    const size_t claimed = size_t(countClaimed(who, chapter, kind));
    const auto* row = stages[std::min(claimed, stages.size() - 1)];
    const i64 have = getTargetTaskPro(who, row->req_type, {row->data}, MODULE_TYPE_ACHIEVEMENT);
    targets.push_back({row, have, claimOf(have >= row->req_value, claimed >= stages.size())});
  }
  std::ranges::stable_sort(targets, std::greater(), &Prestige::Target::claim);  // finished goals stand at the top, then what can be claimed
  return targets;
}
Prestige::Prestige(const PlayerFacts& who) {
  std::set<i64> types;  // the table's chapters; a number may be missing, as rows with mistakes are left out
  for (auto& row : table<LegendTaskData>().all()) types.insert(row.type);
  for (const i64 type : types) {
    Chapter chapter{.type = type, .all = i64(table<LegendTaskData>().group(type).size()), .targets = targetsOf(who, type)};
    constexpr i64 kinds = 20;  // claimed goals with a higher sub_type wouldn't be counted
    for (i64 kind = 0; kind <= kinds; ++kind) chapter.claimed += countClaimed(who, type, kind);
    for (auto& row : table<LegendStageData>().group(type))
      chapter.prizes.push_back(
          {&row, claimOf(chapter.claimed >= row.req_num, who.numbers(MODULE_TYPE_LEGEND_VIP).claimed(type, row.stage))});
    chapters.push_back(std::move(chapter));
  }
}
bool Prestige::Chapter::hasPrize() const {
  return std::ranges::count(targets, Claim::Ready, &Target::claim) || std::ranges::count(prizes, Claim::Ready, &StagePrize::claim);
}

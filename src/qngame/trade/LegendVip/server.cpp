/*
 * Answers the requests of the legend membership and supplies the extra experience of the reached
 * level. Claimed goals bring prestige and count towards their chapter's stage prizes, and prestige
 * opens the next level. Each request works out the player's state anew from the stored modules, so
 * what one request records decides what the next may take.
 */
#include "localserver/belongings.h"
#include "localserver/growth.h"
#include "localserver/modules.h"
#include "localserver/serverplayer.h"
#include "qngame/trade/LegendVip/LegendVip.h"

namespace {
// Gives null for an unknown chapter. The result points into all, which must live as long as it is
// used.
const Prestige::Chapter* chapterOf(const Prestige& all, i64 type) {
  const auto chapter = std::ranges::find(all.chapters, type, &Prestige::Chapter::type);
  return chapter == all.chapters.end() ? nullptr : &*chapter;
}

const Answer<c2s::up_legend_vip_level> upgrade{[](Session& s, const c2s::up_legend_vip_level&) {
  const ServerPlayer player(s);
  const LegendVip now(player);
  if (!now.canUpgrade()) return s.refuse("声望不足");
  const auto next = now.next();
  // Only the level is written; no prestige is taken off for it.
  setModule(s, MODULE_TYPE_LEGEND_VIP, LEGEND_VIP_LEVEL, next->level);
  giveAwards(s, next->prize_types, next->prize_nums);
}};
const MoreExperience member{[](Session& s) {
  const auto row = table<LegendVipData>().find(moduleValue(s, MODULE_TYPE_LEGEND_VIP, LEGEND_VIP_LEVEL));
  // A level without a row adds nothing.
  return row ? row->exp_add : 0;
}};
const Answer<c2s::take_legend_task_prize> targets{[](Session& s, const c2s::take_legend_task_prize& m) {
  const ServerPlayer player(s);
  const Prestige all(player);
  const auto* chapter = chapterOf(all, m.chapter);
  if (!chapter) return s.refuse("没有可领取的奖励");
  bool hasTaken = false;
  for (auto& [row, have, claim] : chapter->targets) {
    // The loop runs over the goals, not over sub_types, so a goal named twice in the request still
    // advances by one stage only.
    if (claim != Claim::Ready || !std::ranges::count(m.sub_types, row->sub_type)) continue;
    const i64 key = claimedStages(m.chapter, row->sub_type);
    setModule(s, MODULE_TYPE_LEGEND_TASK, key, moduleValue(s, MODULE_TYPE_LEGEND_TASK, key) + 1);
    Belongings(s).give(prestigeItem, row->prize_num);
    hasTaken = true;
  }
  if (!hasTaken) s.refuse("没有可领取的奖励");
}};
const Answer<c2s::take_legend_stage_prize> stages{[](Session& s, const c2s::take_legend_stage_prize& m) {
  const ServerPlayer player(s);
  const Prestige all(player);
  if (const auto* chapter = chapterOf(all, m.chapter))
    for (auto& [row, claim] : chapter->prizes)
      if (row->stage == m.stage && claim == Claim::Ready) {
        // Marked before the prize is given; a repeated request then finds the prize no longer
        // Ready and is refused.
        setClaimed(s, MODULE_TYPE_LEGEND_VIP, m.chapter, m.stage);
        return giveAwards(s, row->prize_types, row->prize_nums);
      }
  s.refuse("没有可领取的奖励");
}};
}  // namespace

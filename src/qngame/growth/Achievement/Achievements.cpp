/*
 * Derives the medal, the achievement points and the progress of achievements from a player's
 * numbers and the config tables. Each result is a snapshot of the PlayerFacts passed in, so the
 * badges and the server's answers judge by the same rules. For a chapter, the achievements that
 * can't be reached are dropped first, then each remaining one gets its current stage, its progress
 * and its state.
 */
#include "qngame/growth/Achievement/Achievements.h"

#include "qngame/shared/TargetTask/Targets.h"
#include "qngame/shared/common/Item.h"

static const WornSort medals{ITEM_SORT_MEDAL, {.player = PACKAGE_TYPE_MEDAL, .pieces = 1}};

const std::array<Chapter, 6> chapters{{
    {"日常活动", "参与每日活动，积少成多", "achievement_title_1.png", "achievement_prize_1.png"},
    {"角色成长", "主角与英雄共同成长", "achievement_title_2.png", "achievement_prize_2.png"},
    {"绝学骑翼", "修炼绝学，培养坐骑与翅膀", "achievement_title_3.png", "achievement_prize_3.png"},
    {"装备收集", "收集各类神装", "achievement_title_4.png", "achievement_prize_4.png"},
    {"BOSS副本", "挑战BOSS与副本", "achievement_title_5.png", "achievement_prize_5.png"},
    {"奇遇人生", "未知的挑战等待发现", "achievement_title_6.png", "achievement_prize_6.png", true},
}};

i64 getAchievementLevel(const PlayerFacts& who) {
  const i64 level = who.numbers(MODULE_TYPE_ACHIEVEMENT_LEVEL)[ACHIEVEMENT_LEVEL];
  return std::max<i64>(0, level);  // only a faulty server sends less
}

Medal::Medal(const PlayerFacts& who) : level(getAchievementLevel(who)), top(i64(table<UpMedalLevelData>().size())) {
  // At level 50 of 50, min(51, 50) picks the group of level 50, so there are still conditions to
  // show. canRise refuses there all the same, because isTop holds.
  for (auto& row : table<UpMedalLevelData>().group(std::min(level + 1, top)))
    conditions.push_back({&row, getTargetTaskPro(who, row.req_type, {row.data, row.req_condition}, MODULE_TYPE_ACHIEVEMENT)});
}

// Prizes are taken one after another: a player at level 45 who last took the prize of level 20
// gets prizeLevel 30, and 40 only after claiming that.
AchievementPoints::AchievementPoints(const PlayerFacts& who)
    : level(getAchievementLevel(who)),
      top(i64(table<AchievementData>().size())),
      points(who.numbers(MODULE_TYPE_VALUE_TYPE)[VALUE_ACHIEVEMENT_POINTS]),
      // There is a prize every MEDAL_STAGE levels. The player's number is the level of the last prize that they have taken.
      prizeLevel(who.numbers(MODULE_TYPE_ACHIEVEMENT_LEVEL)[ACHIEVEMENT_PRIZE_LEVEL] + MEDAL_STAGE) {
  const auto next = table<AchievementData>().find(level + 1);
  need = next ? next->req_value : 0;
  for (size_t chapter = 0; chapter < reached.size(); ++chapter) {
    reached[chapter] = 0;
    for (auto& row : table<ChapTerData>().group(i64(chapter) + 1)) reached[chapter] += who.numbers(MODULE_TYPE_ACHIEVEMENT_TASK)[row.id];
  }
}
Can AchievementPoints::checkUpAchievement() const {
  // This has to come before the points check: at the last level need is 0, so the points would
  // seem to suffice.
  if (!table<AchievementData>().find(level + 1)) return "已满级";
  if (points < need) return "积分不足";
  return {};
}
const AchievementData* AchievementPoints::prize() const {
  const auto row = table<AchievementData>().find(prizeLevel);
  return row && row->prize_type ? &*row : nullptr;
}

/// Achievements whose goals nothing measures yet can't be reached: they aren't listed. But a server may count kinds of its own.
static bool canBeReached(const PlayerFacts& who, const ChapTerData& achievement) {
  const auto stages = table<AchievementTaskData>().group(achievement.id);
  if (stages.empty()) return false;
  // The first stage stands for the whole achievement: the kinds of later stages aren't looked at.
  const i64 kind = stages.front().req_type;
  return isMeasured(kind) || who.numbers(MODULE_TYPE_ACHIEVEMENT).has(kind);
}
i64 getChapterTaskNum(const PlayerFacts& who, i64 chapter) {
  i64 all = 0;
  for (auto& row : table<ChapTerData>().group(chapter))
    if (canBeReached(who, row)) all += row.task_num;
  return all;
}
Found<AchievementTaskData> getTargetConfig(i64 achievement, i64 stage) {
  const auto stages = table<AchievementTaskData>().group(achievement);
  return hasPlace(stages, stage) ? &nth(stages, stage) : nullptr;
}
/// An achievement with its current stage; once the prizes of all stages are taken, with the last one.
static AchievementEntry entryOf(const PlayerFacts& who, i64 achievement, i64 index) {
  // Needs at least one stage, which canBeReached has ensured for the caller.
  const auto stages = table<AchievementTaskData>().group(achievement);
  const size_t taken = size_t(who.numbers(MODULE_TYPE_ACHIEVEMENT_TASK)[achievement]);
  const bool isDone = taken >= stages.size();
  // The number of claimed stages is also the index of the next one: after 2 claims, stages[2] is
  // the third stage.
  const auto& goal = isDone ? stages.back() : stages[taken];
  const i64 have = getTargetTaskPro(who, goal.req_type, {goal.data, goal.req_condition}, MODULE_TYPE_ACHIEVEMENT);
  const AchievementState ofStage = have >= goal.req_condition ? CANGET : UNDONE;
  return {.id = achievement, .index = index, .have = have, .goal = &goal, .state = isDone ? DONE : ofStage};
}
std::vector<AchievementEntry> getAchievementState(const PlayerFacts& who, i64 chapter) {
  std::vector<AchievementEntry> entries;
  const auto all = table<ChapTerData>().group(chapter);
  // The index counts skipped achievements too. If the second of three can't be reached, the
  // entries have the indexes 0 and 2.
  for (size_t index = 0; index < all.size(); ++index)
    if (canBeReached(who, all[index])) entries.push_back(entryOf(who, all[index].id, i64(index)));
  return entries;
}

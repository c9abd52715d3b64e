#pragma once
#include "core/data/time.h"

/// The heaven pass has three difficulties, each with ten chapters of ten levels. Another difficulty needs an entry in DIFFICULTY below, a
/// hundred levels in HeavenPassData, and thirty prizes for stars in HPChapterData.
namespace YCTGConst {
constexpr i64 difficulties = 3, chaptersEach = 10, levelsEach = 100, STAGE_TOTAL_STAR_NUM = 300;
constexpr i64 levelsOfChapter = levelsEach / chaptersEach;
/// Every ten stars of the current difficulty bring a prize. HPChapterData lists its items.
constexpr i64 STAR_AWARD_BOX_NUM = 30, starsPerPrize = 10;
constexpr i64 STAR_NUM_REQ(i64 tier) { return tier * starsPerPrize; }
/// The row of a prize for stars in HPChapterData. The first ten rows are for the boxes of the chapters.
constexpr i64 prizeRowOf(i64 difficulty, i64 tier) { return chaptersEach + (difficulty - 1) * STAR_AWARD_BOX_NUM + tier; }

/// The contents of the daily box for players who have passed at least `range` levels.
struct DailyPrize {
  i64 range;
  std::string_view unlockStr;
  std::array<i64, 3> prize_item, prize_num;
};
inline constexpr DailyPrize YCTG_DAILY_PRIZE[] = {
    {5, "简单", {60011902, 60012001, 1}, {1, 1, 2000}},    {30, "简单", {60011902, 60012001, 1}, {2, 2, 5000}},
    {60, "简单", {60011903, 60012002, 1}, {1, 1, 8000}},   {100, "简单", {60011903, 60012002, 1}, {2, 2, 12000}},
    {150, "普通", {60011903, 60012003, 1}, {3, 1, 20000}}, {200, "普通", {60011904, 60012003, 1}, {1, 2, 30000}},
    {250, "困难", {60011904, 60012004, 1}, {2, 1, 45000}}, {300, "困难", {60011904, 60012004, 1}, {3, 2, 60000}},
};
constexpr i64 YCTG_DAY_AWARD_REQ = YCTG_DAILY_PRIZE[0].range;
constexpr i64 sponsorshipForTwice = 5;  // this tier of sponsorship doubles the daily box

struct PassDifficulty {
  std::string_view name;
  i64 dayLimit;  // the server's age in days from which players can choose it
  std::array<i64, 4> prize_types, prize_nums;
};
constexpr std::array<PassDifficulty, difficulties> DIFFICULTY{{{"简单", 1, {60371002, 31010020, 5, 1}, {40, 1, 3000, 300000}},
                                                               {"普通", 3, {60371002, 31010040, 5, 1}, {80, 1, 9000, 900000}},
                                                               {"困难", 7, {60037002, 32060040, 5, 1}, {6, 1, 20000, 2000000}}}};

/// The time limits in seconds for one, two and three stars.
constexpr std::array<i64, 3> SECOND_LIMIT_TAB_BOSS{120, 80, 45};         // against a boss
constexpr std::array<i64, 3> SECOND_LIMIT_TAB_XIAO_GUAI{240, 160, 100};  // against ordinary monsters
constexpr std::array<std::string_view, 10> CHAPTER_NAME{"初入天关", "荒原狼烟", "幽谷鬼影", "赤焰熔炉", "寒渊冰狱",
                                                        "迷雾沼泽", "雷霆绝壁", "白骨神殿", "九幽血海", "天门之巅"};
/// A link to the place where the player can raise what a level asks for; 0: none.
constexpr i64 REQ_TYPE_TO_JUMPID(i64 req_type) {
  constexpr i64 classChange = 17, toClassChange = 15000001;  // classChange: TARGET_CLASS_CHANGE
  return req_type == classChange ? toClassChange : 0;
}
constexpr i64 mostIdleTime = 12 * Time::hour;  // after this time, the grail is full
}  // namespace YCTGConst

/*
 * Derives stars, prizes, unlocks and idle experience from the numbers stored for a player, and
 * changes none of them. Levels are numbered through all difficulties, and the helpers in the
 * header split such a number into difficulty, chapter and round. Star bits are read for the
 * current difficulty alone; the others follow from their order. Prizes are expressed as a Claim,
 * made from whether the condition is met and whether the prize was taken, and permissions as a Can
 * that carries the reason for a refusal.
 */
#include "qngame/dungeons/YCTG/HeavenPass.h"

#include <bit>

#include "core/data/time.h"
#include "qngame/shared/TargetTask/Targets.h"
#include "qngame/shared/world/WorldData.h"

using namespace YCTGConst;

// A level whose monster isn't found counts as an ordinary one and gets the time limits for those.
bool HeavenPassData::isBoss() const {
  constexpr i64 boss = 2;
  const auto monster = getMonster(mon_type);
  return monster && monster->type == boss;
}
const std::array<i64, 3>& HeavenPassData::limits() const { return isBoss() ? SECOND_LIMIT_TAB_BOSS : SECOND_LIMIT_TAB_XIAO_GUAI; }

i64 HeavenPass::getTheLvStarNum(i64 level) const {
  if (difficultyOf(level) < difficulty()) return 3;
  if (difficultyOf(level) > difficulty()) return 0;
  const auto starsOfChapter = std::uint64_t((*this)[getViewChapter(level)]);
  constexpr std::uint64_t threeStars = 0b111;
  // Round 1 has bits 1 to 3, round 2 bits 4 to 6; bit 0 is unused. A stored 62 (binary 111110)
  // thus gives round 1 three stars, and round 2, with 62 >> 4 = 3, two stars.
  return std::popcount(starsOfChapter >> firstStarBit(level) & threeStars);
}
i64 HeavenPass::getChapterStars(i64 difficulty, i64 chapter) const {
  i64 stars = 0;
  for (i64 round = 1; round <= levelsOfChapter; ++round) stars += getTheLvStarNum(levelAt(difficulty, chapter, round));
  return stars;
}
std::optional<HeavenPass::Place> HeavenPass::getNoThreeStarLevel() const {
  for (i64 place = 1; place <= levelsEach; ++place)
    if (getTheLvStarNum((difficulty() - 1) * levelsEach + place) < 3) return Place{getViewChapter(place), getViewRound(place)};
  return {};
}
/// The first level of the chapter that has no star yet, counted from 1. If all have stars, this is level 1.
i64 HeavenPass::getChapterLastSection(i64 chapter) const {
  for (i64 place = 1; place <= levelsOfChapter; ++place) {
    const bool hasStars = getTheLvStarNum(levelAt(difficulty(), chapter, place)) > 0;
    if (!hasStars) return place;
  }
  return 1;
}

Claim HeavenPass::starPrize(i64 tier) const {
  return claimOf(getCurDiffcultStarNum() >= STAR_NUM_REQ(tier),
                 who.numbers(MODULE_TYPE_HEAVEN_PASS).claimed(HEAVEN_PASS_STAR_PRIZES, tier));
}
Claim HeavenPass::chapterBox(i64 chapter) const {
  // The box of chapter 2 therefore opens at 19 passed levels.
  const i64 levels = levelsOfChapter * chapter - 1;  // the tenth level of a chapter may be left out
  return claimOf(getCurStageMaxLevel() >= levels, who.numbers(MODULE_TYPE_HEAVEN_PASS).claimed(HEAVEN_PASS_CHAPTER_BOXES, chapter));
}
// The stored number is the day on which the box was last taken, so it can be taken again when the
// date changes, without a reset.
Claim HeavenPass::dayBox() const { return claimOf(dayPrize() != nullptr, (*this)[HEAVEN_PASS_DAY_BOX] == Time::yyyymmdd(who.now())); }
// The last tier reached wins, so the table must be sorted by rising range. With ranges of 10, 50
// and 100, say, 60 passed levels give the tier of 50.
const DailyPrize* HeavenPass::dayPrize() const {
  const DailyPrize* reached = nullptr;
  for (auto& tier : YCTG_DAILY_PRIZE)
    if (tier.range <= passed()) reached = &tier;
  return reached;
}
bool HeavenPass::checkCurDiffHaveAward() const {
  for (i64 tier = 1; tier <= STAR_AWARD_BOX_NUM; ++tier)
    if (starPrize(tier) == Claim::Ready) return true;
  return false;
}
/// The next difficulty, once the player has all stars and prizes of this one; 0 before, and at the highest difficulty.
i64 HeavenPass::getUnlockStage() const {
  // Waiting prizes block the step because starPrize() counts the stars of the current difficulty
  // alone, and that count starts anew after it.
  const bool isDone = getCurDiffcultStarNum() >= STAGE_TOTAL_STAR_NUM && !checkCurDiffHaveAward();
  if (!isDone || difficulty() == difficulties) return 0;
  return difficulty() + 1;
}
/// Whether the player can choose this difficulty: it is unlocked already, or can be unlocked now.
Can HeavenPass::getIsCanUnlockStage(i64 stage) const {
  // This comes before the lookups by number: canRaiseDifficulty() asks for one beyond the last
  // when the player is at the highest.
  if (stage < 1 || stage > difficulties) return "敬请期待";
  if (const i64 day = nth(DIFFICULTY, stage).dayLimit; who.openDay() < day) return text("开服第%s天开启", day);
  const bool isUnlocked = stage <= difficulty();
  // The lookup of stage - 1 isn't reached for stage 1, since difficulty() is at least 1.
  return isUnlocked || stage == getUnlockStage() ? Can() : text("%s难度满星解锁", nth(DIFFICULTY, stage - 1).name);
}

bool HeavenPass::canUnlockRelic() const {
  return std::ranges::any_of(table<RelicData>().all(), [this](auto& each) { return relic(each) == Claim::Ready; });
}

/// Levels are fought in their order, and the next difficulty must be unlocked first. Only the tenth level of a chapter needn't be passed:
/// the next chapter opens without it.
Can HeavenPass::mayFight(i64 level) const {
  const i64 next = passed() + 1;
  const bool isNextTheTenth = getViewRound(next) == levelsOfChapter;
  // With 8 levels passed, level 9 is the furthest; with 9 passed, the tenth is next, so 11 is open
  // too. At the end of a difficulty, that extra level belongs to the next one, and the first
  // condition holds it back.
  const bool isReached = difficultyOf(level) <= difficulty() && level <= (isNextTheTenth ? next + 1 : next);
  return isReached ? Can() : "请通关前一关";
}
Can HeavenPass::hasClassChangeFor(const HeavenPassData& row) const {
  const bool has = getTargetTaskPro(who, row.req_type) >= row.req_level;
  return has ? Can() : text("挑战%s需要转职%s阶", viewName(row.level), row.req_level);
}
Can HeavenPass::canFight(const HeavenPassData& row) const {
  if (const Can can = mayFight(row.level); !can) return can;
  return getTheLvStarNum(row.level) < 3 ? hasClassChangeFor(row) : "已完美通关";
}
// Help waits as long as the two numbers differ. The second is also compared with today's date
// below, so one promise uses up the day.
bool HeavenPass::isHelped() const { return (*this)[HEAVEN_PASS_HELP_USED] != (*this)[HEAVEN_PASS_HELPED]; }
bool HeavenPass::mayAskForHelp() const { return !isHelped() && (*this)[HEAVEN_PASS_HELPED] != Time::yyyymmdd(who.now()); }

namespace {
struct HalLevelData {
  i64 type, level, req_level;
};
}  // namespace
i64 HeavenPass::getUnlockSWLevel() const {
  i64 tier = 0;
  for (auto& row : table<HalLevelData>().group(typeOfGrail))
    if (row.req_level <= passed()) tier = row.level;
  return tier;
}
i64 HeavenPass::getYCTGHookExpNum() const {
  const auto& idle = who.numbers(MODULE_TYPE_ONHOOK_EXP);
  const i64 claimedAt = idle[ONHOOK_EXP_CLAIMED];
  const i64 rateChangedAt = idle[ONHOOK_EXP_CHANGED];
  if (!claimedAt) return 0;
  // Collecting stops mostIdleTime after the last claim.
  const i64 until = std::min(i64(who.now()), claimedAt + mostIdleTime);
  // Only the time since the last change of rate is counted at the present rate; anything earlier
  // has to be in the stored amount.
  const i64 since = std::max(claimedAt, rateChangedAt);
  const auto row = table<HeavenPassData>().find(std::max<i64>(1, passed()));
  const i64 rate = row ? row->exp_per_secs : 0;
  // Claimed at 1000, rate changed at 1600, now 1900, rate 5, stored 200: 200 + 300 * 5 = 1700. If
  // the rate changed after collecting had stopped, the difference is negative and counts as 0.
  return idle[ONHOOK_EXP_STORED] + std::max<i64>(until - since, 0) * rate;
}
i64 HeavenPass::getHavePassTimeByLastTime() const {
  const i64 claimedAt = who.numbers(MODULE_TYPE_ONHOOK_EXP)[ONHOOK_EXP_CLAIMED];
  // Whole hours, rounded down: an hour and a half gives 1. The limits also catch a claim time
  // ahead of the clock.
  return claimedAt ? within(i64(who.now()) - claimedAt, 0, mostIdleTime) / Time::hour : 0;
}
bool HeavenPass::isGrailFull() const { return getHavePassTimeByLastTime() == mostIdleTime / Time::hour && getYCTGHookExpNum() > 0; }

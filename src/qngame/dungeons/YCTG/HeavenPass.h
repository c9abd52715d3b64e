#pragma once
#include "core/data/config.h"
#include "qngame/dungeons/YCTG/constData/YCTGConst.h"
#include "qngame/dungeons/YCTG/messages.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/Awards.h"

struct HeavenPassData {
  i64 level, req_type, req_level, map_id, mon_type, mon_num, exp_per_secs;
  std::span<const i64> prize_types, prize_nums, drop_show;
  bool isBoss() const;
  const std::array<i64, 3>& limits() const;  // the time limits for one, two and three stars, in seconds
};
/// The contents of a chapter's box, or a prize for stars.
struct HPChapterData {
  i64 level;
  std::span<const i64> prize_type, prize_num;
};
/// A relic. The player unlocks it by passing a certain level of the heaven pass. One relic, the grail, collects experience; all others make
/// the player stronger.
struct HalUnlockData {
  i64 type;
  std::string_view name;
  i64 effect_id;
  std::string_view condition;
  i64 level;              // the level that the player has to pass
  std::string_view attr;  // attr: the attribute that the relic raises; value: by how much
  i64 value;
};
constexpr i64 placeOf(i64 level) { return (level - 1) % YCTGConst::levelsEach + 1; }  // the place of this level in its difficulty
constexpr i64 getViewChapter(i64 level) { return (placeOf(level) - 1) / 10 + 1; }
constexpr i64 getViewRound(i64 level) { return (placeOf(level) - 1) % 10 + 1; }
constexpr i64 difficultyOf(i64 level) { return (level - 1) / YCTGConst::levelsEach + 1; }
constexpr i64 levelAt(i64 difficulty, i64 chapter, i64 round) {
  return (difficulty - 1) * YCTGConst::levelsEach + (chapter - 1) * 10 + round;
}
inline std::string viewName(i64 level) { return text("%s-%s", getViewChapter(level), getViewRound(level)); }

/// A player's progress in the heaven pass, and what follows from it: for its pages, its badges and the server.
struct HeavenPass {
  const PlayerFacts& who;
  explicit HeavenPass(const PlayerFacts& who) : who(who) {}
  i64 operator[](i64 key) const { return who.numbers(MODULE_TYPE_HEAVEN_PASS)[key]; }
  i64 passed() const { return (*this)[HEAVEN_PASS_LEVELS]; }
  i64 difficulty() const { return std::clamp<i64>((*this)[HEAVEN_PASS_DIFFICULTY], 1, YCTGConst::difficulties); }

  i64 getTheLvStarNum(i64 level) const;
  i64 getChapterStars(i64 difficulty, i64 chapter) const;
  i64 getCurDiffcultStarNum() const { return (*this)[HEAVEN_PASS_STARS] - (difficulty() - 1) * YCTGConst::STAGE_TOTAL_STAR_NUM; }
  struct Place {
    i64 chapter, round;
  };
  std::optional<Place> getNoThreeStarLevel() const;  // the first level of the current difficulty that has fewer than three stars
  i64 getChapterLastSection(i64 chapter) const;      // the first level of the chapter without a star
  i64 getCurStageMaxLevel() const { return passed() - (difficulty() - 1) * YCTGConst::levelsEach; }
  i64 getTheAllLastSection() const { return std::min(YCTGConst::levelsEach, getCurStageMaxLevel() + 1); }
  i64 getTheAllStageLastSection() const { return passed() + 1; }

  Claim starPrize(i64 tier) const;  // the state of this prize for stars of the current difficulty
  Claim chapterBox(i64 chapter) const;
  Claim dayBox() const;
  const YCTGConst::DailyPrize* dayPrize() const;  // null if the player hasn't reached the first tier
  bool checkCurDiffHaveAward() const;
  i64 getUnlockStage() const;  // the difficulty that the player can unlock now; 0: none
  bool getIsCanUnlockStage(i64 stage) const;
  bool canRaiseDifficulty() const { return getIsCanUnlockStage(getUnlockStage()); }

  bool mayFight(i64 level) const;  // whether the player has passed the levels before it; the tenth of each chapter may be left out
  bool isReached(const HeavenPassData& row) const;
  bool canFight(const HeavenPassData& row) const;
  bool isHelped() const;  // whether another player has promised to help in the next fight
  bool hasHelp() const;   // whether the player may still ask for help today

  // the grail, which collects experience over time
  i64 getUnlockSWLevel() const;
  i64 getYCTGHookExpNum() const;
  i64 getHavePassTimeByLastTime() const;  // how many whole hours the grail has collected, up to 12
  bool isGrailFull() const;               // whether the grail collects no more until the player empties it
};

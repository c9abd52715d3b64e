#pragma once
#include "core/data/config.h"
#include "qngame/dungeons/YCTG/constData/YCTGConst.h"
#include "qngame/dungeons/YCTG/messages.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/Awards.h"
#include "qngame/shared/common/Can.h"

/// A level of the heaven pass.
struct HeavenPassData {
  static constexpr std::string_view mayLack[] = {"exp_per_secs"};
  i64 level, req_type, req_level, map_id, mon_type, mon_num, exp_per_secs;
  std::span<const i64> prize_types, prize_nums, drop_show;
  std::string_view unlockStr;  // says what opens with this level
  bool isBoss() const;
  const std::array<i64, 3>& limits() const;  // the time limits for one, two and three stars, in seconds
};
/// The contents of a chapter's box, or a prize for stars.
struct HPChapterData {
  i64 level;
  std::span<const i64> prize_type, prize_num;
};
constexpr i64 typeOfGrail = 1;  // in HalUnlockData and HalLevelData
/// A relic. The player can unlock it once they have passed a certain level of the heaven pass. One relic, the grail, collects experience,
/// also before it is unlocked; all others make the player stronger.
struct HalUnlockData {
  i64 type;
  std::string_view name;
};
/// What a relic does.
struct RelicData {
  i64 type, effect_id;
  std::string_view condition;
  i64 level;              // the level that the player has to pass
  std::string_view attr;  // the attribute that the relic raises
  i64 value;              // by how much the relic raises it
};
constexpr i64 placeOf(i64 level) { return (level - 1) % YCTGConst::levelsEach + 1; }  // the place of this level in its difficulty
constexpr i64 getViewChapter(i64 level) { return (placeOf(level) - 1) / YCTGConst::levelsOfChapter + 1; }
constexpr i64 getViewRound(i64 level) { return (placeOf(level) - 1) % YCTGConst::levelsOfChapter + 1; }
constexpr i64 difficultyOf(i64 level) { return (level - 1) / YCTGConst::levelsEach + 1; }
constexpr i64 levelAt(i64 difficulty, i64 chapter, i64 round) {
  return (difficulty - 1) * YCTGConst::levelsEach + (chapter - 1) * YCTGConst::levelsOfChapter + round;
}
/// The number that is kept for a chapter has three bits for each level, one for each star. Returns the place of this level's first bit.
constexpr i64 firstStarBit(i64 level) { return 3 * getViewRound(level) - 2; }
inline std::string viewName(i64 level) { return text("%s-%s", getViewChapter(level), getViewRound(level)); }

/// A player's progress in the heaven pass, and what follows from it: for its pages, its badges and the server.
struct HeavenPass {
  const PlayerFacts& who;
  explicit HeavenPass(const PlayerFacts& who) : who(who) {}
  i64 operator[](i64 key) const { return who.numbers(MODULE_TYPE_HEAVEN_PASS)[key]; }
  i64 passed() const { return (*this)[HEAVEN_PASS_LEVELS]; }
  i64 difficulty() const { return within((*this)[HEAVEN_PASS_DIFFICULTY], 1, YCTGConst::difficulties); }

  i64 getTheLvStarNum(i64 level) const;  // the stars of that level, from 0 to 3
  i64 getChapterStars(i64 difficulty, i64 chapter) const;
  i64 getCurDiffcultStarNum() const { return (*this)[HEAVEN_PASS_STARS] - (difficulty() - 1) * YCTGConst::STAGE_TOTAL_STAR_NUM; }
  struct Place {
    i64 chapter, round;
  };
  std::optional<Place> getNoThreeStarLevel() const;  // the first level of the current difficulty that has fewer than three stars
  i64 getChapterLastSection(i64 chapter) const;      // the first level of the chapter without a star, from 1; if all have stars: 1
  /// How many levels of the current difficulty the player has passed.
  i64 getCurStageMaxLevel() const { return passed() - (difficulty() - 1) * YCTGConst::levelsEach; }
  /// The next level, counted within its difficulty.
  i64 getTheAllLastSection() const { return std::min(YCTGConst::levelsEach, getCurStageMaxLevel() + 1); }
  /// The next level, counted through all difficulties.
  i64 getTheAllStageLastSection() const { return passed() + 1; }

  Claim starPrize(i64 tier) const;      // the state of this prize for stars of the current difficulty
  Claim chapterBox(i64 chapter) const;  // the state of this chapter's box in the current difficulty
  Claim dayBox() const;
  const YCTGConst::DailyPrize* dayPrize() const;  // null if the player hasn't reached the first tier
  bool checkCurDiffHaveAward() const;             // whether a prize for stars of the current difficulty waits
  i64 getUnlockStage() const;                     // the next difficulty if the player has earned it; 0: not yet, or this is the last one
  Can getIsCanUnlockStage(i64 stage) const;       // whether the player can choose that difficulty, or unlock it now
  Can canRaiseDifficulty() const { return getIsCanUnlockStage(difficulty() + 1); }

  Claim relic(const RelicData& relic) const {
    return claimOf(passed() >= relic.level, who.numbers(MODULE_TYPE_HEAVEN_PASS).claimed(HEAVEN_PASS_RELICS, relic.type));
  }
  bool canUnlockRelic() const;  // whether any relic waits

  Can mayFight(i64 level) const;  // whether the player has passed the levels before it; the tenth of each chapter may be left out
  Can hasClassChangeFor(const HeavenPassData& row) const;  // whether the player has the stage of class change that the level asks for
  Can canFight(const HeavenPassData& row) const;           // whether the player can fight for that level now, and still win a star
  bool isHelped() const;                                   // whether another player has promised to help in the next fight
  bool mayAskForHelp() const;                              // whether the player may still ask for help today

  // the grail, which collects experience over time
  i64 getUnlockSWLevel() const;           // its tier; 0: the player has reached none yet
  i64 getYCTGHookExpNum() const;          // the experience in it
  i64 getHavePassTimeByLastTime() const;  // how many whole hours the grail has collected, up to 12
  bool isGrailFull() const;               // whether the grail collects no more until the player empties it
};

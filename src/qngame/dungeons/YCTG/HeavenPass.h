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
  const std::array<i64, 3>& limits() const;  // seconds, for one, two and three stars
};
/// Goods of chapter boxes and star prizes.
struct HPChapterData {
  i64 level;
  std::span<const i64> prize_type, prize_num;
};
/// A relic is unlocked when the player passes its level. The grail gathers experience, all others make the player stronger.
struct HalUnlockData {
  i64 type;
  std::string_view name;
  i64 effect_id;
  std::string_view condition;
  i64 level;              // the level that the condition names
  std::string_view attr;  // what it raises; value: by how much
  i64 value;
};
constexpr i64 placeOf(i64 level) { return (level - 1) % YCTGConst::levelsEach + 1; }  // the level's place in its difficulty
constexpr i64 getViewChapter(i64 level) { return (placeOf(level) - 1) / 10 + 1; }
constexpr i64 getViewRound(i64 level) { return (placeOf(level) - 1) % 10 + 1; }
constexpr i64 difficultyOf(i64 level) { return (level - 1) / YCTGConst::levelsEach + 1; }
constexpr i64 levelAt(i64 difficulty, i64 chapter, i64 round) {
  return (difficulty - 1) * YCTGConst::levelsEach + (chapter - 1) * 10 + round;
}
inline std::string viewName(i64 level) { return text("%s-%s", getViewChapter(level), getViewRound(level)); }

/// How far a player is in the heaven pass, and what follows from that: for its pages, its badges and the server.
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
  std::optional<Place> getNoThreeStarLevel() const;  // the first level without three stars, in the current difficulty
  i64 getChapterLastSection(i64 chapter) const;      // the first round without a star
  i64 getCurStageMaxLevel() const { return passed() - (difficulty() - 1) * YCTGConst::levelsEach; }
  i64 getTheAllLastSection() const { return std::min(YCTGConst::levelsEach, getCurStageMaxLevel() + 1); }
  i64 getTheAllStageLastSection() const { return passed() + 1; }

  Claim starPrize(i64 tier) const;  // of the current difficulty
  Claim chapterBox(i64 chapter) const;
  Claim dayBox() const;
  const YCTGConst::DailyPrize* dayPrize() const;  // null before the first tier
  bool checkCurDiffHaveAward() const;
  i64 getUnlockStage() const;  // the difficulty that can be unlocked now; 0: none
  bool getIsCanUnlockStage(i64 stage) const;
  bool canRaiseDifficulty() const { return getIsCanUnlockStage(getUnlockStage()); }

  bool mayFight(i64 level) const;  // whether the levels before it are passed; the tenth of a chapter may be left out
  bool isReached(const HeavenPassData& row) const;
  bool canFight(const HeavenPassData& row) const;
  bool isHelped() const;  // whether somebody has promised to help in the next fight
  bool hasHelp() const;   // whether the player may still ask for help today

  // the grail
  i64 getUnlockSWLevel() const;
  i64 getYCTGHookExpNum() const;
  i64 getHavePassTimeByLastTime() const;  // whole hours since it was emptied, up to 12
  bool isGrailFull() const;               // it gathers no more until it is emptied
};

#pragma once
#include "core/data/config.h"
#include "qngame/contests/Arena/constData/SuperKingRaceConst.h"
#include "qngame/contests/Arena/constData/WZZFConst.h"
#include "qngame/contests/Arena/messages.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/Awards.h"
#include "qngame/shared/common/Can.h"

/// A level of an arena, such as 青铜1阶1星, and the score for it. One or three levels form a segment (stage), several segments a big stage.
struct ArenaLevelData {
  i64 level, stage, big_stage, req_score;
  std::string_view desc;
};
/// The segment that a score belongs to.
struct Segment {
  i64 level = 0, stage = 0, star = 0;
  std::string_view desc = "青铜3阶0星";
  i64 next_score = 35, pre_score = 0;
  std::string_view beginner = "青铜";
  i64 big_stage = 0, duan = 0;  // duan: the segment's place in its big stage, in the king contest only
  /// The segment's place in its big stage. Across servers, `stage` already counts like that.
  i64 place() const { return std::max<i64>(1, duan ? duan : stage); }
  i64 big() const { return std::max<i64>(1, big_stage); }
  /// What players read. Before the first victory this isn't desc, 青铜3阶0星, since 青铜1阶1星, which comes next, would look like a fall.
  std::string_view title() const { return level ? desc : beginner; }
  double progress(i64 score) const { return double(std::min(score, next_score) - pre_score); }
  bool operator==(const Segment&) const = default;
};
struct ArenaPrize {
  std::span<const i64> prize_ids, prize_amouts;
  std::vector<Item> items() const { return asListed(prize_ids, prize_amouts); }
};
/// The prize for reaching a segment for the first time. Across servers, each big stage has one instead.
struct SegmentPrize {
  i64 stage;  // the segment; across servers, the big stage
  i64 big_stage, req_score;
  std::vector<Item> prizes;
};

/// A player's standing in an arena: for its windows, its badges and the server. The two arenas are KingContest and CrossArena.
class Arena {
 public:
  explicit Arena(const PlayerFacts& who) : who(who) {}
  virtual ~Arena() = default;
  virtual i64 getMyScroe() const = 0;
  virtual i64 getReleaseTiaoZhanTimes() const = 0;  // challenges left
  Can hasChallenge() const { return getReleaseTiaoZhanTimes() > 0 ? Can() : Can("挑战次数不足"); }
  virtual i64 getHasBuyTimes() const = 0;           // challenges bought today
  virtual i64 getCanBuyReleaseTimes() const = 0;    // how many more can be bought today
  virtual std::span<const i64> prices() const = 0;  // what each further challenge of the day costs
  i64 getAllPrice(i64 count) const;                 // the price of `count` more challenges; 0 if fewer are on sale
  Can canBuy(i64 count) const { return count >= 1 && count <= mostToBuy() ? Can() : "购买次数不足"; }
  virtual i64 mostToBuy() const { return getCanBuyReleaseTimes(); }  // how many can be bought now; the player may have no room for more

  virtual std::span<const ArenaLevelData> levels() const = 0;
  virtual Segment getDuanWeiData(i64 score) const;
  Segment getMyDWData() const { return getDuanWeiData(getMyScroe()); }
  virtual std::string picture(const Segment& s) const { return text("ui/jpg/wzzb/st_wzzb_smalldw%s%s.png", s.big(), s.place()); }

  // the prizes for reaching segments, by SegmentPrize::stage
  virtual std::vector<SegmentPrize> segmentPrizes() const = 0;
  virtual bool isgetDWAward(i64 stage) const = 0;  // whether the prize has been taken
  bool checkCanGet(i64 stage) const { return segmentPrize(stage) == Claim::Ready; }
  Claim segmentPrize(i64 stage) const { return claimOf(stage <= reached(), isgetDWAward(stage)); }

  const PlayerFacts& who;

 protected:
  std::vector<SegmentPrize> segmentPrizesOf(std::string_view prizes, i64 ArenaLevelData::* step) const;

 private:
  virtual i64 reached() const = 0;  // the last segment with a prize that the player has reached
};

/// A value whose rises are celebrated. `old` is the value before the last update(), or the present one after see().
template <class T> struct Rising {
  std::optional<T> now{}, old{};
  void update(T next) {
    old = now.value_or(next);
    now = std::move(next);
  }
  void see() { old = now; }
};

/// The arena of the player's own server, in seasons of seven days.
class KingContest : public Arena {
 public:
  using Arena::Arena;
  const s2c::user_arena_info& info() const { return who.told<s2c::user_arena_info>(); }
  i64 getMyScroe() const override { return info().score; }
  i64 getReleaseTiaoZhanTimes() const override { return info().remain_challenge_times; }
  i64 getHasBuyTimes() const override { return info().has_buy_times; }
  i64 getCanBuyReleaseTimes() const override { return SuperKingRaceConst::CAN_BUY_TIMES_LIMIT - getHasBuyTimes(); }
  /// How many more challenges the player can have.
  i64 room() const { return SuperKingRaceConst::CAN_HAVE_TIMES_LIMIT - getReleaseTiaoZhanTimes(); }
  i64 mostToBuy() const override { return std::min(getCanBuyReleaseTimes(), room()); }
  std::span<const i64> prices() const override { return SuperKingRaceConst::BUY_COUNT_PRICE; }
  std::span<const ArenaLevelData> levels() const override { return table<ArenaLevelData>().all(); }
  Segment getDuanWeiData(i64 score) const override;
  std::vector<SegmentPrize> segmentPrizes() const override;
  bool isgetDWAward(i64 stage) const override { return info().stage_prize_bit >> stage & 1; }

  struct Season {
    i64 number = 1;
    double left = 0;             // seconds until the next season begins
    double untilSettlement = 0;  // seconds until this season is decided, two hours before it ends; 0 or less after that
  };
  Season getSJAndLastTimeStamp() const;
  static constexpr i64 seasonOn(i64 day) { return (day + 6) / 7; }  // day: from 1
  bool isjinSai() const;  // whether the season is being settled: for ten minutes from 22:00 on its last day
  Can canMatch() const { return isjinSai() ? Can("赛季已结束，奖励结算中......") : hasChallenge(); }
  Can mayChallengeKings(bool isKing) const {  // isKing: whether the player is a king; kings need no score
    return isKing || getMyScroe() >= SuperKingRaceConst::ZZDT_SCROLE ? Can() : text("%s可挑战", SuperKingRaceConst::ZZDT_DUANWEI_TIP);
  }
  i64 getSJ() const { return seasonOn(who.openDay()); }  // the season's number as counted from the server's opening, even after a merge
  i64 getSJStage() const;                                // which list of prizes a server of this age has

 private:
  i64 reached() const override { return getMyDWData().stage; }
};

struct WZZFDayPrize {
  i64 req_times;  // how many fights of a day it takes
  std::span<const i64> prize_ids, prize_amouts;
};
struct WZZFPassPrize {
  i64 id;
  i64 req_count;  // how many fights in all it takes
  std::span<const i64> free_awards_types, free_awards_nums, lock_award_types, lock_award_nums;
};
struct WZZFRankPrize {
  std::string_view des;  // for the first three places the name of a picture, for others a text
  std::span<const i64> award_types, award_nums;
  i64 req_score;
  i64 last;  // the last place that gets this prize
};
/// The arena across servers, in seasons of a week.
class CrossArena : public Arena {
 public:
  using Arena::Arena;
  i64 operator[](ArenaKey key) const { return who.numbers(MODULE_TYPE_ARENA)[key]; }
  i64 getMyScroe() const override { return (*this)[ARENA_SCORE]; }
  i64 getReleaseTiaoZhanTimes() const override { return getMaxTzCnt() - getDayTzCnt(); }
  i64 getMaxTzCnt() const { return WZZFConst::FREE_TZ_TIMES + getHasBuyTimes(); }  // all challenges of today, used or not
  i64 getDayTzCnt() const { return (*this)[ARENA_FOUGHT]; }
  i64 getHasBuyTimes() const override { return (*this)[ARENA_BOUGHT]; }
  i64 getCanBuyReleaseTimes() const override { return WZZFConst::FREE_BUY_TIMES - getHasBuyTimes(); }
  std::span<const i64> prices() const override { return WZZFConst::BUY_COUNT_PRICE; }
  std::span<const ArenaLevelData> levels() const override { return table<ArenaLevelData>("WZZFLevelData").all(); }
  std::string picture(const Segment& s) const override {
    return s.big_stage == WZZFConst::topStage ? "ui/jpg/wzzb/st_wzzb_dw7.png" : Arena::picture(s);
  }
  std::vector<SegmentPrize> segmentPrizes() const override;
  bool isgetDWAward(i64 bigStage) const override { return who.numbers(MODULE_TYPE_ARENA).claimed(ARENA_SEGMENT_PRIZES, bigStage); }

  double getSJJSStamp() const;  // when the season ends: this week's Sunday at 22:00
  bool isSJJS() const { return who.now() >= getSJJSStamp(); }
  Can canMatch() const { return isSJJS() ? Can("赛季结算中无法匹配") : hasChallenge(); }
  Can mayChallengeKings() const {
    return getMyDWData().level < WZZFConst::firstOfPlatinum ? "段位达到铂金I可挑战王者玩家" : hasChallenge();
  }

  // prizes, which depend on how often the server has been merged
  std::span<const WZZFDayPrize> getDayAwardData() const;
  Claim dayPrize(i64 row) const;       // row: from 1
  i64 getHasGetAwardMaxStage() const;  // how many of the day's prizes have been taken; they are taken in their order
  std::vector<Item> getVsAwardData(i64 result, i64 gain) const;  // the prizes for a fight; gain: the score among them
  std::span<const WZZFRankPrize> getRankAwardData() const;

  // the king pass: each row has a free prize, and another one for players who have bought the pass
  i64 pass(KingPassKey key) const { return who.numbers(MODULE_TYPE_WZZZ)[key]; }
  std::span<const WZZFPassPrize> getWZZZAwardData() const;
  bool isactiveWZZM() const { return pass(KING_PASS_UNLOCKED) == 1; }  // whether the player has bought it
  i64 getTiaoZhanTimes() const { return pass(KING_PASS_FIGHTS); }      // how many fights across servers the player has ever had
  bool isgetFreeTimesAward(i64 id) const { return who.numbers(MODULE_TYPE_WZZZ).claimed(KING_PASS_FREE, id); }
  bool isgetlockTimesAward(i64 id) const { return who.numbers(MODULE_TYPE_WZZZ).claimed(KING_PASS_BONUS, id); }
  Can canTakePassPrize(const WZZFPassPrize& row) const;

  bool checkDayRed() const;   // whether a prize for today's fights can be taken
  bool checkWzzzRed() const;  // whether a prize of the king pass can be taken

 private:
  i64 reached() const override { return getMyDWData().big_stage; }
};

enum ArenaPlace : bool { AtHome, Across };
std::unique_ptr<Arena> arenaOf(const PlayerFacts& who, bool across);

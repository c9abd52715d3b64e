#pragma once
#include "core/data/config.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/Awards.h"
#include "qngame/shared/common/Can.h"
#include "qngame/trade/Tlby/messages.h"

/// The treasure hunt: its stages, what a player has drawn in the open one, and the chapters of the whole server. Pages, badges and the
/// server ask here.

namespace TlbyConst {
constexpr i64 TLBY_TLL = 60021060;      // the item that pays for a draw: a token
constexpr i64 tokenPrice = 1000;        // what a missing token costs in diamonds
constexpr i64 drawsAtOnce = 20;         // players draw once, or this often at once
constexpr i64 TLMB_BAO_DI_TIMES = 100;  // draws after which a divine piece is certain
constexpr i64 XBXY_COUNT = 20;          // draws for one wish
constexpr i64 XY_MAX_COUNT = 8;         // wishes in a stage
constexpr i64 XL_TODAY_SCORE = 2000;    // the highest score that bosses give in a day
constexpr i64 SHOW_OPEN_DAY = 7;        // from this day on, the player's figure also has dragon wings and a cape
struct Bonus {
  i64 pos;        // where a divine piece is worn
  i64 add_score;  // how many percent this piece adds to the score of bosses
};
}  // namespace TlbyConst

constexpr ModuleType MODULE_TYPE_FOREVER_FLAG{51}, MODULE_TYPE_RXDR_DATA{71}, MODULE_TYPE_XUNBAO_BLACK_DATA{76};
/// Keys of MODULE_TYPE_RXDR_DATA.
enum HuntScoreKey : int { HUNT_SCORE_STAGE = 0, HUNT_SCORE, HUNT_SCORE_TIERS, HUNT_SCORE_TODAY };
constexpr i64 huntGuarantee = 1000;  // the key of MODULE_TYPE_XUNBAO_BLACK_DATA that counts draws since the last divine piece
constexpr i64 chapterPrizes = 5;     // the key of MODULE_TYPE_FOREVER_FLAG for prizes of chapters that were taken
/// Keys of SYSTEMDATA_TYPE_TLBY_DATA. Those from 1 to 8 hold the look of the player who has unsealed that chapter.
constexpr i64 chapterNow = 0, chapterKills = 10;

struct TlbyStageData {
  static constexpr std::string_view mayLack[] = {"addi_equip", "animation"};
  i64 stage;
  i64 end_day;  // days since the server's opening; for merged servers, 1000 plus the days since the last merge
  i64 up_item_type;
  std::span<const i64> pool_types, pool_nums, preview_types, preview_nums, wish_types, wish_nums;
  const Value *addi_equip, *animation;
  bool isForMerged() const { return end_day >= 1000; }
  i64 daysToEnd() const { return end_day % 1000; }
};
struct TlbyTierData {
  i64 stage, req_times;
  std::span<const i64> prize_types, prize_nums;
};
struct TlbyScoreData {
  i64 stage, req_score;
  std::span<const i64> item_types, item_nums;
};
struct TlbyChapterData {
  i64 chapter;
  std::string_view name;
  i64 count, req_monster_lv, req_zslv, open_days;
  std::span<const i64> item_types, item_nums;
};
/// Further prizes that can be drawn for a while.
struct TlbyExtraData {
  i64 id;
  i64 act;  // the activity that adds them; 0: they come by date
  i64 merge_times, merge_day, close_merge_times, close_merge_day;
  std::span<const i64> item_types, item_nums;
  std::string_view link;
  /// Whether these prizes come by date, and can be drawn on that day. Days count from the server's last merge; if it was never merged, from
  /// its opening.
  bool isOpenOn(i64 merges, i64 day) const;
};

struct TreasureHunt {
  const PlayerFacts& who;
  explicit TreasureHunt(const PlayerFacts& who) : who(who) {}
  i64 operator[](HuntKey key) const { return who.numbers(MODULE_TYPE_XBXT_DATA)[key]; }
  i64 stage() const { return (*this)[HUNT_STAGE]; }  // 0: none is open
  Found<TlbyStageData> row() const { return table<TlbyStageData>().find(stage()); }
  Can isOpen() const { return row() ? Can() : "寻宝活动尚未开启"; }
  /// The end of the open stage. The last stage is repeated each week. If an update adds another stage meanwhile, the week goes on to its
  /// end.
  double getTlmbOverTime() const { return nextWeeklyEnd(endOf(stage())); }
  double endOf(i64 stage) const;
  i64 stageByCalendar() const;  // the stage that ought to be open now
  /// False if a merge has ended the open stage.
  bool isOfThisCalendar() const { return row() && row()->isForMerged() == (who.calendar().mergeCount > 0); }

  std::vector<const TlbyExtraData*> extraPools(i64 act = 0) const;  // all pools of that activity, and one of the pools that come by date

  /// Whether today's free draw is left.
  bool getTlmbFree() const { return stage() && !(*this)[HUNT_FREE_USED]; }
  i64 getTokens() const { return who.owned(TlbyConst::TLBY_TLL); }
  i64 lacks(i64 draws) const;  // how many tokens are missing for that many draws
  i64 untilCertain() const;    // after how many more draws a divine piece is certain
  std::span<const TlbyTierData> tiers() const { return table<TlbyTierData>().group(stage()); }
  Claim stateOf(i64 tier) const;  // tier: from 1
  Can canTake(i64 tier) const { return stateOf(tier) == Claim::Ready ? Can() : "寻宝次数未达要求"; }
  i64 getNotHaveGetTLMBStage() const;  // the first tier that has not been taken; 0: none
  bool isWished(i64 prize) const { return who.numbers(MODULE_TYPE_XBXT_DATA).claimed(HUNT_WISHES, prize); }
  i64 gethasXyCount() const;  // how many wishes the player has made
  i64 wishesLeft() const;     // how many wishes the player can make now
  Can canWish() const { return wishesLeft() ? Can() : "寻宝次数不足"; }

  // the score of bosses
  std::span<const TlbyScoreData> scores() const { return table<TlbyScoreData>().group(stage()); }
  i64 rxdrScore() const { return who.numbers(MODULE_TYPE_RXDR_DATA)[HUNT_SCORE]; }
  i64 getTodayScore() const { return who.numbers(MODULE_TYPE_RXDR_DATA)[HUNT_SCORE_TODAY]; }
  Claim scoreState(i64 tier) const;                   // tier: from 1
  std::span<const TlbyConst::Bonus> bonuses() const;  // the pieces that raise the score in the open stage; never empty
  bool isWorn(i64 pos) const { return who.package(PACKAGE_TYPE_RXSZ).contains(pos); }
  i64 scoreBonus() const;  // how many percent all worn divine pieces add

  // the chapters
  /// The last chapter that is open; 0: none.
  i64 getTlbyCurStage() const { return who.shared(SYSTEMDATA_TYPE_TLBY_DATA)[chapterNow]; }
  i64 killsOf(const TlbyChapterData& chapter) const;  // the full number once the chapter is over
  Claim stateOf(const TlbyChapterData& chapter) const;
  Can mayOpen(const TlbyChapterData& chapter) const;

 private:
  double nextWeeklyEnd(double end) const;  // if `end` has passed, the same time of the coming week
};

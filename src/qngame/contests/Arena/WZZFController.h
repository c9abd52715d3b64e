#pragma once
#include "core/run/controller.h"
#include "qngame/contests/Arena/views.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/Judged.h"
#include "qngame/shared/common/Events.h"

/// The king arena across servers. Arena.h computes what follows from the player's numbers.
class WZZFController : public BaseController {
 public:
  struct Ranked {
    i64 rank = 0, sid = 0, score = 0, look = 0;
    Written name;
  };
  struct Fight {
    i64 result = 1, userScore = 0, targetScore = 0, time = 0;
    Written targetName;
    i64 look = 0, scoreChange = 0;
  };
  WZZFController();
  void reset() override;
  void userInfoReset() override;
  void reconnect() override { updateOpenPages(); }

  i64 getMyRank() const {  // 0: the player isn't ranked, as after a season's end
    return arena().getMyScroe() < WZZFConst::REQ_RANK_SCORE ? 0 : ownRank.now.value_or(0);
  }
  void setOldRank() { ownRank.see(); }
  void setOldDWData() { ownSegment.see(); }
  const std::map<i64, Ranked>& get_WZZF_rank_info() const { return ranked; }  // only the pages that have been requested
  i64 getRankSize() const { return rank_size; }
  void clearRankData() {
    ranked.clear();
    awaited.clear();
  }
  static constexpr i64 pageOfLeaders = 0;  // the first page, as pages ask for it that only show the leaders
  void askForPage(i64 page);               // requests a page, but only once until it comes
  const std::vector<Fight>& get_arena_challenge_record() const { return fights; }  // newest first
  static Written getStageServerName(i64 serverid, const Written& name);            // such as s3.name
  static std::string winRate(i64 wins, i64 fights) { return text("%s%%", fights ? wins * 100 / fights : 100); }
  static bool isWZZFMap() { return the<MainPlayData>().mapId == WZZFConst::WZZF_MAP; }
  static void closeWZZFView();

  void setBackFlag() { isback = true; }                  // the next result shows without a delay
  bool checkNeedShowJJ() const { return isneedShowJJ; }  // whether a new big stage is still to be celebrated
  void setNeedShowJJFlag() { isneedShowJJ = false; }     // notes that it has been celebrated

  // badges
  bool check_wzzf_tz() const;                 // the player can be matched now
  bool checkDayRed() { return dayRed(); }     // a prize for today's fights can be taken
  bool checkWzzzRed() { return wzzzRed(); }   // a prize of the king pass can be taken
  bool checkDWRed() { return segmentRed(); }  // the prize of a big stage can be taken

 private:
  static CrossArena arena() { return CrossArena(myself()); }
  void updateOpenPages();
  void onArena();
  void onDay(const Event::IsOtherDayChange&);
  void onEntered(const Event::EnterGameEnd&);
  void arena_rank_info(const s2c::arena_rank_info& m);
  void arena_challenge_record(const s2c::arena_challenge_record& m);
  void arena_result(const s2c::arena_result& m);
  void wzzf_match_succ(const s2c::wzzf_match_succ& m);
  void showResult(const s2c::arena_result& m);

  Rising<i64> ownRank;
  Rising<Segment> ownSegment;
  std::map<i64, Ranked> ranked;
  std::set<i64> awaited;  // pages that were requested and haven't come
  i64 rank_size = 0;
  std::vector<Fight> fights;
  bool isneedShowJJ = false, isback = false;
  Timer result;
  Judged dayRed{[] { return arena().checkDayRed(); }};
  Judged wzzzRed{[] { return arena().checkWzzzRed(); }};
  Judged segmentRed{[] {
    const auto now = arena();
    return std::ranges::any_of(now.segmentPrizes(), [&](auto& prize) { return now.checkCanGet(prize.stage); });
  }};
};

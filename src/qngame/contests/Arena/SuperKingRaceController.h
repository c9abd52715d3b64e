#pragma once
#include "core/run/controller.h"
#include "qngame/contests/Arena/views.h"
#include "qngame/shared/character/Judged.h"
#include "qngame/shared/common/Events.h"
#include "qngame/world/Scene/messages.h"

/// The king contest. Arena.h computes what follows from the player's score.
class SuperKingRaceController : public BaseController {
 public:
  struct King {  // somebody on the supreme list, the ranks of the best players
    i64 id = 0, rank = 0, look = 0, combat = 0;
    Written name;
    bool isSame(const King& o) const { return id == o.id && rank == o.rank; }
  };
  struct Fight {
    i64 order = 0;                                    // the fight's number, by which the player takes revenge
    i64 ttype = SuperKingRaceConst::PLAYER_ATTACKED;  // an Attacker
    i64 result = 1, userScore = 0, targetScore = 0, time = 0;
    Written targetName;
    i64 look = 0, scoreChange = 0, myrankorder = 0, targetrankorder = 0, combat = 0;
  };
  SuperKingRaceController();
  void reset() override;
  void userInfoReset() override;
  void reconnect() override;
  void askForLists();  // requests the supreme list and the player's fights

  // where the player stands, and what they have seen of that
  i64 getMyRank() const { return ownRank.now.value_or(0); }  // 0: not on the supreme list
  i64 getOldRank() const { return ownRank.old.value_or(0); }
  Segment getOldDWData() const { return ownSegment.old.value_or(Segment()); }
  void setOldRank() { ownRank.see(); }
  void setOldDWData() { ownSegment.see(); }
  const std::map<i64, King>& get_arena_rank_info() const { return kings; }
  const std::vector<Fight>& get_arena_challenge_record() const { return fights; }  // newest first
  static bool isRobot(i64 id) { return id < 3000; }
  static bool isSuperKingMap();
  Can mayChallengeKings() const;

  // fights
  void Challenge(i64 rank);                         // rank: a place on the supreme list; 0: any suitable opponent
  bool challengeStatue(i64 npc);                    // false if this NPC doesn't stand for a place in the supreme hall
  void setJumpFlag(bool skips) { isjump = skips; }  // skips: the result shows without a delay
  void setTarget(i64 look, Written name) {          // the opponent, whom the result shows
    targetLook = look;
    targetName = std::move(name);
  }
  void showJinjiScene(i64 opponent);  // the overlay of a fight
  void closeJinjiScene();
  void closeMainView(bool hidden);  // hides the main screen for a fight, or shows it again

  // what the player has been shown
  void showAwardView(i64 kind);                            // kind: seasonPrizes or dailyPrizes
  void showDropRankTip(bool isViewOpen, bool isDropRank);  // isDropRank: about a lost place; otherwise about the full number of challenges
  void clearDropRank();                                    // ends the notice of a lost place
  void setFirstEnterFlag() { isfirstEnter = false; }       // notes that the player has opened the contest
  static i64 getMAXSore();                                 // the highest score that the player has had after a fight
  static void setMAXSore();                                // keeps the present score if it is the highest
  static bool checkNeedShowJJAward();                      // whether to congratulate the player on a new segment; also calls resetSet()
  static void setLastJJTipLevel();                         // notes that the player has been congratulated on this segment
  ArenaPrize getRankConfig() const;                        // the prize of each challenge
  void jiesuanEnd(bool goesOn);  // leaves the map of a fight; goesOn: opens the contest again if challenges are left

  // badges
  bool getAwardRed() { return awardRed(); }  // the prize of a segment can be taken
  bool getTZRed() const;                     // the player should look for a match
  static bool canMatchFromHere();
  static bool canLeaveForMatch();  // whether the player may leave for the town, where matches are made

 private:
  static KingContest contest() { return KingContest(myself()); }
  static void resetSet();  // in a new season, forgets which segments and lost places the player was shown; the highest score stays
  void user_arena_info(const s2c::user_arena_info& m);
  void king_rank_info(const s2c::king_rank_info& m);
  void king_challenge_record(const s2c::king_challenge_record& m);
  void king_result(const s2c::king_result& m);
  void arena_match_info(const s2c::arena_match_info& m);
  void arena_serial_reset(const s2c::arena_serial_reset&);
  void onEntered(const Event::FirstEnterGameEnd&);
  void onOpponent(const Event::AddMirrorEntity& e);
  void onMap(const Event::MapChange&);
  void noteDropRank(i64 rank);
  void updateWZZBDropTipQP();
  void showResult(const s2c::king_result& m);

  Rising<i64> ownRank;
  Rising<Segment> ownSegment;
  std::map<i64, King> kings;
  std::vector<Fight> fights;
  i64 targetLook = 0;
  Written targetName;
  bool isjump = false;        // whether the player has skipped the fight
  bool isfirstEnter = false;  // whether the player hasn't opened the contest since the login
  Judged awardRed{[] {
    const auto arena = contest();
    return std::ranges::any_of(arena.segmentPrizes(), [&](auto& prize) { return arena.checkCanGet(prize.stage); });
  }};
  Timer result;
};

#pragma once
#include "core/run/controller.h"
#include "qngame/dungeons/BossReward/messages.h"
#include "qngame/shared/common/Events.h"
#include "qngame/world/AI/messages.h"
#include "qngame/world/Scene/messages.h"

/// A bounty task: to kill some bosses of the same look.
struct BossRewardData {
  i64 id, boss_look, boss_kill_counts;
  i64 show_monster_type;          // the monster whose name and picture the task shows
  std::optional<i64> boss_type;   // the kind of map on which the list shows these bosses
  std::optional<i64> boss_level;  // bosses below this level aren't listed
  i64 target() const { return std::max<i64>(1, boss_kill_counts); }
};
/// Keys of the numbers that the server keeps for bounties.
enum BountyKey : int {
  BOUNTY_DATE = 0,         // the day of all these numbers: 20261224
  BOUNTY_TASK = 0,         // + a slot, from 1 to 3: its task
  BOUNTY_STAR = 50,        // + a slot: the stars of its task
  BOUNTY_KILLS = 100,      // for the accepted task
  BOUNTY_STATE = 100,      // + a slot: its BountyState
  BOUNTY_ACCEPTED = 1000,  // how many tasks were accepted today
  BOUNTY_REFRESHED,        // how often new tasks were asked for today
  BOUNTY_STARS,            // stars earned today, towards the star prize
  BOUNTY_PRIZE_TAKEN,
};
enum BountyState : int { BOUNTY_OFFERED, BOUNTY_UNDER_WAY, BOUNTY_CLAIMED };
constexpr i64 bountySlots = 3;
i64 bounty(i64 key);

/// Bounties on bosses. The player takes on one task at a time; all its state is in the numbers that the server keeps.
class BossRewardController : public BaseController {
 public:
  BossRewardController();
  void reset() override {
    first = true;
    showSucEffect = false;
  }
  void userInfoReset() override { first = true; }

  i64 getCurRewardTaskId() const;  // the accepted task; 0: none
  bool taskIsAchivement(i64 taskId) const;
  std::string getTaskDesc(i64 taskId) const;
  std::span<const i64> getCurMapCanKillMonster(i64 taskId) const;  // the monsters that count for this task; none outside of bounty maps
  bool isCurRewardMap() const;                                     // whether the accepted task lists bosses of this map
  std::vector<List> getMapRewardBoss() const;                      // these bosses, by the map's groups
  bool iscanShowPlane() const { return !getMapRewardBoss().empty(); }
  bool isRewardBoss(i64 boss) const;
  List getFitLevelMonsters(i64 level) const;  // this map's bosses from that level on
  void showRewardPlane();                     // opens or closes the list of the task's bosses

  bool checkOneTj(i64 monster) const;  // a wanted boss that the player has never killed, while first kills drop more
  bool checkZZtipsRed() const;         // whether the accepted task's reward waits
  bool checkZZtipsRed2() const;        // whether the star prize waits

 private:
  List getBountyMonsters(const Ask::getBountyMonsters&) {
    const auto kinds = getCurMapCanKillMonster(getCurRewardTaskId());
    return {kinds.begin(), kinds.end()};
  }
  void showTJText() const;
  void showSuccessEffect();
  void onMap(const Event::MapChange&) { showTJText(); }
  void onTarget(const Event::MainPlayerTargetChange&) { showTJText(); }
  void onMonster(const Event::AddMonsterEntity&) { showTJText(); }
  void onRemoved(const Event::RemoveEntity&) { showTJText(); }
  void onBossDead(const Event::BOSSDIE&) { showTJText(); }
  // first: nothing was told since the login; showSucEffect: the completion has been celebrated
  bool first = true, showSucEffect = false;
};

#pragma once
#include "core/run/controller.h"
#include "qngame/dungeons/BossReward/messages.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/Can.h"
#include "qngame/shared/common/Events.h"
#include "qngame/world/AI/messages.h"
#include "qngame/world/Scene/messages.h"

/// A bounty: a task to kill some bosses of the same look.
struct BossRewardData {
  static constexpr std::string_view mayLack[] = {"boss_kill_counts"};
  i64 id, map_id, boss_look, boss_kill_counts;
  i64 show_monster_type;  // the monster whose name and picture the task shows
  i64 bossType() const;   // the kind of map on which the list shows these bosses
  i64 bossLevel() const;  // bosses below this level aren't listed
  i64 target() const { return std::max<i64>(1, boss_kill_counts); }
};
/// Keys of the numbers that the server keeps for bounties. "+ a slot" means that the slot's number, from 1 to 3, is added to the key.
enum BountyKey : int {
  BOUNTY_DATE = 0,         // the day to which all these numbers belong, such as 20261224
  BOUNTY_TASK = 0,         // + a slot: the task in it
  BOUNTY_STAR = 50,        // + a slot: the stars of its task
  BOUNTY_KILLS = 100,      // the kills for the accepted task
  BOUNTY_STATE = 100,      // + a slot: its BountyState
  BOUNTY_ACCEPTED = 1000,  // how many tasks were accepted today
  BOUNTY_REFRESHED,        // how often new tasks were asked for today
  BOUNTY_STARS,            // stars earned today, towards the star prize
  BOUNTY_PRIZE_TAKEN,
};
enum BountyState : int { BOUNTY_OFFERED, BOUNTY_UNDER_WAY, BOUNTY_CLAIMED };
constexpr i64 bountySlots = 3;
i64 acceptedBounty(const PlayerFacts& who);      // the slot of the accepted task; 0: there is none
i64 bountiesLeft(const PlayerFacts& who);        // how many more tasks the player can accept today
Can canAcceptBounty(const PlayerFacts& who);     // whether the player can accept one of the tasks on offer
Can canReplaceBounties(const PlayerFacts& who);  // whether the player can ask for other tasks
i64 bounty(i64 key);                             // the player's number under this BountyKey

/// Bounties on bosses. The player takes on one task at a time; all its state is in the numbers that the server keeps.
class BossRewardController : public BaseController {
 public:
  BossRewardController();
  void reset() override {
    awaitsBounties = true;
    showSucEffect = false;
  }
  void userInfoReset() override { awaitsBounties = true; }

  i64 getCurRewardTaskId() const;             // the accepted task; 0: none
  bool taskIsAchivement(i64 taskId) const;    // whether this task, which must be the accepted one, is finished
  std::string getTaskDesc(i64 taskId) const;  // the name and the level of its boss
  // all monsters that count for the task, wherever they live; empty while the player isn't on a bounty map
  std::span<const i64> getCurMapCanKillMonster(i64 taskId) const;
  bool isCurRewardMap() const;                 // whether the accepted task is unfinished, and counts this map's kind of bosses
  std::vector<List> getMapRewardBoss() const;  // this map's bosses that count for the accepted task, grouped by level
  bool iscanShowPlane() const { return !getMapRewardBoss().empty(); }
  bool isRewardBoss(i64 boss) const;          // whether getMapRewardBoss() has this boss
  List getFitLevelMonsters(i64 level) const;  // this map's bosses of at least this level
  void showRewardPlane();                     // opens or closes the list of the accepted task's bosses

  // whether this being on the map is a wanted boss that the player has never killed, and whose first kill still drops more (BossWanted.h)
  bool checkOneTj(i64 role_id) const;
  bool checkZZtipsRed() const;   // whether the reward of the accepted task waits
  bool checkZZtipsRed2() const;  // whether the star prize waits

 private:
  List getBountyMonsters(const Ask::getBountyMonsters&) {
    const auto kinds = getCurMapCanKillMonster(getCurRewardTaskId());
    return {kinds.begin(), kinds.end()};
  }
  void showTJText() const;  // from level 80 on, says on the main screen that a wanted boss is near, unless the player has a target
  void showSuccessEffect();
  void onMap(const Event::MapChange&) { showTJText(); }
  void onTarget(const Event::MainPlayerTargetChange&) { showTJText(); }
  void onMonster(const Event::AddMonsterEntity&) { showTJText(); }
  void onRemoved(const Event::RemoveEntity&) { showTJText(); }
  void onBossDead(const Event::BOSSDIE&) { showTJText(); }
  bool awaitsBounties = true;  // whether the server hasn't sent the bounties yet since the login
  bool showSucEffect = false;  // whether the accepted task was finished already when the server last sent the bounties
};

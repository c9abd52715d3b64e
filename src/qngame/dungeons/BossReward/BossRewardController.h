#pragma once
#include "core/run/controller.h"
#include "qngame/dungeons/BossReward/messages.h"
#include "qngame/shared/common/Events.h"
#include "qngame/world/AI/messages.h"
#include "qngame/world/Scene/messages.h"

/// A bounty task: kills of bosses that look alike.
struct BossRewardData {
  i64 id, boss_look, boss_kill_counts;
  i64 show_monster_type;          // the monster that stands for them
  std::optional<i64> boss_type;   // the kind of map on which they are tracked
  std::optional<i64> boss_level;  // the lowest level that is
  i64 target() const { return std::max<i64>(1, boss_kill_counts); }
};
/// Keys of the module data that the server keeps.
enum BountyKey : int {
  BOUNTY_DATE = 0,         // to which all of it belongs: 20261224
  BOUNTY_TASK = 0,         // + the slot, 1 to 3
  BOUNTY_STAR = 50,        // + the slot
  BOUNTY_KILLS = 100,      // for the accepted task
  BOUNTY_STATE = 100,      // + the slot
  BOUNTY_ACCEPTED = 1000,  // today
  BOUNTY_REFRESHED,        // today
  BOUNTY_STARS,            // towards the star prize
  BOUNTY_PRIZE_TAKEN,
};
enum BountyState : int { BOUNTY_OFFERED, BOUNTY_UNDER_WAY, BOUNTY_CLAIMED };
constexpr i64 bountySlots = 3;
i64 bounty(i64 key);

/// Bosses wanted today. The player takes on one task at a time; everything that is known of it is the server's module data.
class BossRewardController : public BaseController {
 public:
  BossRewardController();
  void reset() override { first = true, showSucEffect = false; }
  void userInfoReset() override { first = true; }

  i64 getCurRewardTaskId() const;  // the accepted one, 0: none
  bool taskIsAchivement(i64 taskId) const;
  std::string getTaskDesc(i64 taskId) const;
  std::span<const i64> getCurMapCanKillMonster(i64 taskId) const;  // kinds that count, on bounty maps
  bool isCurRewardMap() const;                                     // the accepted task is tracked on this map
  std::vector<List> getMapRewardBoss() const;                      // what the accepted task tracks on this map, by the map's groups
  bool iscanShowPlane() const { return !getMapRewardBoss().empty(); }
  bool isRewardBoss(i64 boss) const;
  List getFitLevelMonsters(i64 level) const;  // of this map
  void showRewardPlane();                     // opens or closes the list of tracked bosses

  bool checkOneTj(i64 monster) const;  // an actor: a wanted boss that the player has never killed, and may get more from
  bool checkZZtipsRed() const;         // a reward waits
  bool checkZZtipsRed2() const;        // the star prize does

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
  bool first = true, showSucEffect = false;  // whether the completion has been celebrated
};

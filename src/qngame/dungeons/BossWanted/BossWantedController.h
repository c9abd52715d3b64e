#pragma once
#include "core/run/controller.h"
#include "qngame/dungeons/BossReward/messages.h"
#include "qngame/dungeons/BossWanted/BossWanted.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/Judged.h"
#include "qngame/world/Scene/messages.h"

/// Answers questions about first kills, big drops and super drops, and celebrates them.
class BossWantedController : public BaseController {
 public:
  BossWantedController();
  void reset() override { bossBlastCount.reset(); }
  /// Never lights the badge of first kills: that is left to its other check, checkQmbzAll.
  bool checkBossWantedRed() const { return false; }
  bool checkBossWantedIsOpen() const {  // whether there are rewards for first kills that the player hasn't taken yet
    return std::ranges::any_of(WantedList(myself()).groups, [](Claim c) { return c != Claim::Taken; });
  }
  i64 getBossBlastCount() const { return bossBlastCount.value_or(0); }      // how many big drops the player has left
  i64 getRealSuperBlastCount() const { return SuperDrops(myself()).left; }  // how many super drops the player has left
  /// How many super drops the player can use: none without the privilege.
  i64 getSuperBlastCount() const { return isActiveBlastTequan() ? getRealSuperBlastCount() : 0; }
  bool isActiveBlastTequan() const { return SuperDrops(myself()).isActive; }
  bool isgetSuperTequanAward(i64 tier) const { return myself().numbers(MODULE_TYPE_CBTQ).claimed(SUPER_DROPS_TAKEN, tier); }
  Found<SuperPrivilegeData> getCurHightstTqConf() const;  // the highest tier that the player has taken
  bool checkBlastTqRed() { return privilege(); }          // whether a tier waits for the player

 private:
  bool getBossProgress(const Ask::getBossProgress& q) { return !wantedIdOf(q.look) || isWantedKilled(myself(), wantedIdOf(q.look)); }
  bool hasFirstDrop(const Ask::hasFirstDrop& q);
  void trigger_monster_wanted_drop(const s2c::trigger_monster_wanted_drop& m);
  void setBossBlastCount();
  void onFirstKills();
  void onSuccess(const Event::OPTION_SUC& e);
  std::optional<i64> bossBlastCount;  // how many big drops the player had at the last update; nothing before the first one
  Judged privilege{
      [] { return the<MainPlayData>().hasModuleData(MODULE_TYPE_CBTQ) && std::ranges::count(SuperDropTiers(myself()).taken, false) > 0; }};
};

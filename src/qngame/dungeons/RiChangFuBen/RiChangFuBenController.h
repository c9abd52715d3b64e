#pragma once
#include "core/data/config.h"
#include "core/run/controller.h"
#include "qngame/dungeons/RiChangFuBen/constData/RiChangFuBenConst.h"
#include "qngame/dungeons/RiChangFuBen/messages.h"
#include "qngame/shared/Hud/messages.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/common/GameConsts.h"

namespace ChatViewTips {
constexpr HudIcon materials{37};
}

/// How many more runs a day a VIP level gives. A column without a value stands for one.
struct VipRuns {
  i64 vip_level;
  std::optional<i64> exp_fuben_times, cailiaofb_times;
};
/// A grade of a material dungeon.
struct MaterialBossData {
  i64 map_id, level, req_level;  // level: the grade, from 1
  std::optional<i64> times;      // how many runs a day everybody has; the first grade says it for the whole dungeon
  std::span<const i64> prize_types, nums;
};
Found<MaterialBossData> gradeOf(i64 map, i64 grade);  // null if the dungeon on this map has no such grade
/// A floor of the experience dungeon.
struct ExpFuBenData {
  i64 lot, req_zs, total_exp;  // lot: the number of the floor; req_zs: the level that it asks for, as getAllLevel() returns it
};

/// The player's progress in the experience dungeon. Players who can't fight for the next floor sweep the last one that they have cleared:
/// without a fight, that gives all of the floor's experience and the loot of its monsters.
struct ExpFloors {
  i64 cleared = 0, next = 1;
  bool hasLevel = false;  // whether the player has the level for the next floor
  bool isTop = false;     // whether there is no next floor
  bool canFight() const { return hasLevel && !isTop; }
  bool canSweep() const { return !canFight() && cleared > 0; }
  bool canEnter() const { return canFight() || canSweep(); }
};
i64 vipTimes(i64 vipLevel, std::optional<i64> VipRuns::* key);  // how many more runs a day this VIP level gives
i64 expRunsLeft(const PlayerFacts& who);                        // how many runs through the experience dungeon are left today
Can hasExpRun(const PlayerFacts& who);

/// The daily dungeons, which give experience or materials, and the way into all dungeons of the game.
class RiChangFuBenController : public BaseController {
 public:
  RiChangFuBenController();
  void reset() override { selected = 1; }

  bool refuseToTravel() const;  // if the player has to leave this map by its exit first, says so and returns true
  /// Closes the curtains, sends the request, and opens them again inside the dungeon.
  void showFubenEnterEffect(FubenEntry entry);
  void exitFuben();  // opens the window of the material dungeons, as the NPC for them does

  i64 getTheVipAddTimes(std::optional<i64> VipRuns::* key) const;  // vipTimes() for the player
  i64 getExpFubenLeft() const { return expRunsLeft(myself()); }
  static ExpFloors getExpFloors();
  void talkToExpNpc();              // opens the page of floors or, if experience of the last run waits, the page to claim it
  void backToExpNpc();              // after a run, speaks to the NPC again if the player has runs left
  bool getLyfmViewByState() const;  // whether experience of a run waits to be claimed
  bool isMaxStarPass() const;       // whether the last run has earned all experience of its floor, and the player hasn't claimed it yet

  // The material dungeons. Their type counts from 1, in the order in which they open.
  struct MaterialFuben {
    i64 key, map_id;
  };
  static std::vector<MaterialFuben> getStaticData();
  /// How many runs a day the player has in a dungeon that gives everybody `base` runs.
  i64 getTheMaterialAllTimes(i64 base = 2) const { return base + getTheVipAddTimes(&VipRuns::cailiaofb_times); }
  i64 getAllCount(i64 type) const;                          // how many runs a day the player has in this dungeon
  i64 getLeft(i64 type) const;                              // how many runs are left today
  bool canEnter(i64 type) const;                            // whether the player has a run left and the level for the dungeon
  bool hasRunsLeft() const;                                 // whether canEnter() holds for any of these dungeons
  i64 getAllCLFBCount() const;                              // how many runs a day the player has in all these dungeons together
  i64 getAllCLFBCostCount() const;                          // how many of them are used up today
  i64 getCurMaxStage(i64 type) const;                       // the highest grade that the player has beaten, or has the level for
  i64 setGetCLFBSelectIndex(std::optional<i64> type = {});  // the type of the dungeon entered last; if `type` is given, stores it first

 private:
  void exp_copy_end(const s2c::exp_copy_end&) { showResult(); }
  void exp_copy_sao_dang_result(const s2c::exp_copy_sao_dang_result&) { showResult(); }
  void material_fb_result(const s2c::material_fb_result& m);
  void showResult();
  i64 selected = 1;  // the type of the material dungeon that the player has entered last
};

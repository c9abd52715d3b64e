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

/// How many runs a day a VIP level adds. A column without a value stands for one.
struct VipRuns {
  i64 vip_level;
  std::optional<i64> exp_fuben_times, cailiaofb_times;
};
struct MaterialBossData {
  i64 map_id, level, req_level;
  std::optional<i64> times;
  std::span<const i64> prize_types, nums;
};
Found<MaterialBossData> gradeOf(i64 map, i64 grade);  // grades of a material dungeon count from 1
/// Floors of the experience dungeon.
struct ExpFuBenData {
  i64 lot, req_zs, total_exp;
};

/// How far the player is in the experience dungeon.
struct ExpFloors {
  i64 cleared = 0, next = 1;
  // isReached: the player has the level for the next floor; isTop: there is no next floor
  bool isReached = false, isTop = false;
  bool canFight() const { return isReached && !isTop; }
  bool canSweep() const { return !canFight() && cleared > 0; }
  bool canEnter() const { return canFight() || canSweep(); }
};
i64 vipTimes(i64 vipLevel, std::optional<i64> VipRuns::* key);  // how many runs a day this level adds

/// The daily dungeons, for experience and for materials, and the way into all dungeons of the game.
class RiChangFuBenController : public BaseController {
 public:
  RiChangFuBenController();
  void reset() override { selected = 1; }

  bool mustLeaveFirst() const;  // whether the player has to leave this map before they go elsewhere; if so, they are told
  /// Closes the curtains, sends the request, and opens them in the dungeon.
  void showFubenEnterEffect(FubenEntry entry);
  void exitFuben();  // opens the window of the material dungeons, as their keeper does

  i64 getTheVipAddTimes(std::optional<i64> VipRuns::* key) const;
  i64 getExpFubenAllTimes() const { return RiChangFuBenConst::freeExpRuns + getTheVipAddTimes(&VipRuns::exp_fuben_times); }
  i64 getExpFubenLeft() const;
  static ExpFloors getExpFloors();
  void talkToExpNpc();              // opens the page of floors, or the one to claim what the last run has earned
  void backToExpNpc();              // the same after a run, while runs are left
  bool mayRun() const;              // whether a run is left; if not, the player is told
  bool getLyfmViewByState() const;  // whether a run's experience waits to be claimed
  bool isMaxStarPass() const;       // whether the waiting experience is all that the floor has

  // the material dungeons. Their type is their place in the order in which they open, from 1
  struct MaterialFuben {
    i64 key, map_id;
  };
  static std::vector<MaterialFuben> getStaticData();
  i64 getTheMaterialAllTimes(i64 base = 2) const { return base + getTheVipAddTimes(&VipRuns::cailiaofb_times); }
  i64 getAllCount(i64 type) const;
  i64 getLeft(i64 type) const;
  bool canEnter(i64 type) const;  // whether a run is left, and the player has the level for it
  i64 getAllCLFBCount() const;
  i64 getAllCLFBCostCount() const;
  i64 getCurMaxStage(i64 type) const;  // the grade that the page shows
  i64 setGetCLFBSelectIndex(std::optional<i64> type = {});

 private:
  void onFacts(const Event::FactsChange&);
  void exp_copy_end(const s2c::exp_copy_end&) { showResult(); }
  void exp_copy_sao_dang_result(const s2c::exp_copy_sao_dang_result&) { showResult(); }
  void material_fb_result(const s2c::material_fb_result& m);
  void showResult();
  i64 selected = 1;
};

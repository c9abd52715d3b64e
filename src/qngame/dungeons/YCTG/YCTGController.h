#pragma once
#include "core/run/controller.h"
#include "qngame/dungeons/YCTG/HeavenPass.h"

/// The heaven pass (勇闯天关), a chain of levels with a fight each. HeavenPass.h computes what follows from the player's progress.
class YCTGController : public BaseController {
 public:
  YCTGController();
  void reset() override {
    selected = 1;
    yctgResult.reset();
  }
  void setDiffSlectStage(i64 difficulty) { selected = difficulty; }  // which difficulty the map of levels shows
  i64 getDiffSelectStage() const { return selected; }
  void enterFuben(i64 level, bool throughCurtain = false);      // begins the fight for that level
  void delayShowYCTGResult();                                   // shows the result that has waited until the loot was taken
  static bool getCacheIsHaveRemind();                           // whether the player has seen the newest tier of the grail
  static std::optional<std::string> getHookStrShow(i64 level);  // how much experience a minute the grail collects at that level
  /// Says that the level asks for a higher class change, and offers the way there.
  void showNotEnoughTips(const HeavenPassData& row, BaseView& from);
  /// Leads from a window of the heaven pass to where the player can raise what a level asks for.
  static void leaveFor(i64 req_type, BaseView& from);

  bool checkYCTGCanGetAward() const { return HeavenPass(myself()).checkCurDiffHaveAward(); }
  bool checkYCTGDayBoxAward() const { return HeavenPass(myself()).dayBox() == Claim::Ready; }

 private:
  void chall_pass_result(const s2c::chall_pass_result& m);
  i64 selected = 1;
  std::optional<Open::YCTGSuccess> yctgResult;
  Timer presentation;
};

/*
 * Answers badge questions by building rule objects from the current player's facts and reducing
 * each to a yes or no. The check methods only call the matching Judged member, so a change to a
 * badge's condition belongs in its lambda or in the rules behind it. The remembered level is
 * separate from the badges and serves only the offer of a new medal.
 */
#pragma once
#include "core/run/controller.h"
#include "qngame/growth/Achievement/Achievements.h"
#include "qngame/growth/Achievement/Runes.h"
#include "qngame/shared/character/Judged.h"
#include "qngame/shared/common/Events.h"

/// Shows the badges of medals, achievements and runes, and offers a new medal to be worn. The rules are in Achievements.h and Runes.h.
class AchievementController : public BaseController {
 public:
  AchievementController();
  // Without this, the next character's level would be compared with the previous one's and could
  // offer a medal at login.
  void userInfoReset() override { level.reset(); }

  bool checkAchievementPreviewRed() { return medal(); }
  bool checkAchievementTargetRed();
  bool checkAchievementPointsRed() { return points(); }
  bool hasPrize(i64 chapter) { return prizes(chapter); }
  bool checkRuneEquipRed(i64 kind) { return nth(runes, kind)(); }
  bool checkRuneExechange() { return exchange(); }
  bool checkRuneRecyle() { return recycling(); }

 private:
  void onModule(const Event::ModuleInfoChange& e);
  void offerMedal();
  template <i64 kind> static bool canImprove() { return RuneSet(myself(), kind).canImprove(); }
  Judged medal{[] { return bool(Medal(myself()).canRise()); }};
  // The order matters: nth counts from 1, so kind 1 must come first.
  std::array<Judged, runeKinds> runes{Judged(canImprove<1>), Judged(canImprove<2>), Judged(canImprove<3>), Judged(canImprove<4>)};
  Judged exchange{[] { return std::ranges::any_of(RuneExchange(myself()).entries, &RuneExchange::Entry::hasBadge); }};
  Judged recycling{[] { return canRecycleRunes(myself()); }};
  JudgedEach<bool> prizes{
      [](i64 chapter) { return std::ranges::count(getAchievementState(myself(), chapter), CANGET, &AchievementEntry::state) > 0; }};
  Judged points{[] {
    const AchievementPoints now(myself());
    return now.checkUpAchievement() || now.canTakePrize();
  }};
  std::optional<i64> level;  // the achievement level that the server sent last
};

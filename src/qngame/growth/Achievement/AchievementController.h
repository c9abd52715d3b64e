#pragma once
#include "core/run/controller.h"
#include "qngame/growth/Achievement/Achievements.h"
#include "qngame/growth/Achievement/Runes.h"
#include "qngame/shared/character/Judged.h"
#include "qngame/shared/common/Events.h"

/// Medals, achievements and runes: their badges, and the offer to wear a new medal. The rules stand in Achievements.h and Runes.h.
class AchievementController : public BaseController {
 public:
  AchievementController();
  void reset() override { state = {}; }
  void userInfoReset() override { state.level.reset(); }

  bool checkAchievementPreviewRed() { return medal(); }
  bool checkAchievementTargetRed() const { return false; }
  bool checkRuneEquipRed(i64 kind) { return runes[size_t(kind - 1)](); }
  bool checkRuneExechange() { return exchange(); }
  bool checkRuneRecyle() { return recycling(); }

  /// Where the achievements of a chapter stand. Nothing tells of any yet.
  void setAchievementState(i64 chapter, const AchievementEntry& entry);
  std::vector<AchievementEntry> getAchievementState(i64 chapter) const;  // by id

 private:
  void onModule(const Event::ModuleInfoChange& e);
  void offerMedal();
  template <i64 kind> static bool canImprove() { return RuneSet(myself(), kind).canImprove(); }
  Judged medal{[] { return Medal(myself()).canRise(); }};
  std::array<Judged, runeKinds> runes{Judged(canImprove<1>), Judged(canImprove<2>), Judged(canImprove<3>), Judged(canImprove<4>)};
  Judged exchange{[] { return std::ranges::any_of(RuneExchange(myself()).entries, &RuneExchange::Entry::canMake); }};
  Judged recycling{[] { return canRecycleRunes(myself()); }};
  struct State {
    std::optional<i64> level;  // as last seen
    std::map<i64, std::map<i64, AchievementEntry>> chapters{};
  } state;
};

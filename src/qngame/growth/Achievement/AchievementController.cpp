#include "qngame/growth/Achievement/AchievementController.h"

#include "core/ui/reddot.h"
#include "qngame/shared/tips/TipController.h"

static const Module<AchievementController> module{198};

AchievementController::AchievementController() {
  using Me = AchievementController;
  listen<&Me::onModule>();
  redDots<&Me::checkAchievementPreviewRed, &Me::checkAchievementTargetRed, &Me::checkRuneEquipRed, &Me::checkRuneExechange,
          &Me::checkRuneRecyle>(this);
}
void AchievementController::onModule(const Event::ModuleInfoChange& e) {
  if (e.type == MODULE_TYPE_ACHIEVEMENT_LEVEL) offerMedal();
}
/// A grade begins with a medal of its own. What the login tells is not new.
void AchievementController::offerMedal() {
  const i64 level = getAchievementLevel(myself());
  const auto before = std::exchange(state.level, level);
  if (!before || *before == level || !beginsGrade(level)) return;
  if (const auto row = table<UpMedalLevelData>().find(level)) the<TipController>().showEquipWearTip(row->item_type);
}

void AchievementController::setAchievementState(i64 chapter, const AchievementEntry& entry) { state.chapters[chapter][entry.id] = entry; }
std::vector<AchievementEntry> AchievementController::getAchievementState(i64 chapter) const {
  std::vector<AchievementEntry> entries;
  if (const auto known = state.chapters.find(chapter); known != state.chapters.end())
    for (auto& [id, entry] : known->second) entries.push_back(entry);
  return entries;
}

/*
 * Wires up the badge checks for medals, achievements and runes, and follows the achievement level
 * through module changes. When a change carries the player into a new grade, the row of that level
 * names the medal that the tip offers.
 */
#include "qngame/growth/Achievement/AchievementController.h"

#include "core/ui/reddot.h"
#include "qngame/shared/tips/TipController.h"

static const Controller<AchievementController> controller{198};

AchievementController::AchievementController() {
  using Me = AchievementController;
  listen<&Me::onModule>();
  redDots<&Me::checkAchievementPreviewRed, &Me::checkAchievementTargetRed, &Me::checkAchievementPointsRed, &Me::checkRuneEquipRed,
          &Me::checkRuneExechange, &Me::checkRuneRecyle>(this);
}
void AchievementController::onModule(const Event::ModuleInfoChange& e) {
  if (e.type == MODULE_TYPE_ACHIEVEMENT_LEVEL) offerMedal();
}
/// Each grade begins with a new medal, which the player is offered to wear. The level received at login isn't new.
void AchievementController::offerMedal() {
  const i64 now = getAchievementLevel(myself());
  const auto before = std::exchange(level, now);
  // An empty previous level marks the first message since a reset, which is only remembered. Going
  // from 5 to 6 passes, as 6 % 5 is 1.
  if (!before || *before == now || !beginsGrade(now)) return;
  if (const auto row = table<UpMedalLevelData>().find(now)) the<TipController>().showEquipWearTip(row->item_type);
}
bool AchievementController::checkAchievementTargetRed() {
  for (i64 chapter = 1; chapter <= i64(chapters.size()); ++chapter)
    if (hasPrize(chapter)) return true;
  return false;
}

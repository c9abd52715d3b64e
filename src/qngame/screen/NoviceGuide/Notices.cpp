/*
 * Decides which opened systems the player is told about, and opens or closes the views that tell
 * it. The badge and the small notice go by the rows' own levels and days and by the taken flags,
 * all gathered afresh through opener(). The popup and the bubble share firstUnseen(), which goes
 * by the guide tags instead.
 */
#include "core/data/gamedata.h"
#include "core/sdk/sdkutil.h"
#include "qngame/screen/NoviceGuide/NoviceController.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/world/Task/taskController.h"

Opener NoviceController::opener() const {
  const auto& me = the<MainPlayData>();
  return {me.getAllLevel(), the<MainHeroData>().getAllLevel(), the<GameData>().getServerStartDay(),
          me.getModuleData(MODULE_TYPE_SYSTEM_OPEN_NOTICE)};
}
/// The badge goes by the player's level, also for what the hero opens.
bool NoviceController::isSystemOpenRed() const {
  const Opener who = opener();
  return std::ranges::any_of(Openings::getNoticeCfg(), [&](auto& notice) {
    return who.level >= notice->level && who.day >= notice->req_start_days && !Openings::isTaken(*notice, who);
  });
}

/// What opens is told once the system behind the link is open.
Notice NoviceController::firstUnseen(Intension how) const {
  // Until the guide tags have come, seen and unseen notices can't be told apart, so nothing is
  // announced.
  if (SdkUtil::isShenHe() || !the<MainPlayData>().hasModuleData(MODULE_TYPE_GUIDE_TAG)) return {};
  const Opener who = opener();
  for (auto& notice : Openings::getNoticeCfg()) {
    if (notice->intension != how || hasGuide(notice->jump_id)) continue;
    // The link's own level and day decide here, not the row's `level` and `req_start_days`, so the
    // badge can be lit while this finds nothing.
    const SysId gate = TransportUtil::gateOfLink(notice->jump_id);
    if (who.level >= TransportUtil::get_open_level_by_sysId(gate) && who.day >= TransportUtil::get_open_day_by_sysId(gate)) return notice;
  }
  return {};
}
Notice NoviceController::getForceNoticeSys() const { return firstUnseen(INTENSION_POPUP); }
Notice NoviceController::getBubbleTipCfg() const { return firstUnseen(INTENSION_BUBBLE); }
bool NoviceController::getIsNeedShowPKListMainTask() const {
  constexpr i64 wanted = 103300, normalMap = 104;
  const auto& tasks = the<taskController>();
  return tasks.getMainTaskId() == wanted && !tasks.getTaskIsFinish(wanted) && the<MainPlayData>().mapId == normalMap;
}

void NoviceController::showSmallNoticeView() {
  constexpr i64 guildLand = 505;
  auto& views = the<ViewManager>();
  // On this map the function returns before either branch, so a notice that is already open stays
  // open.
  if (SdkUtil::isShenHe() || the<MainPlayData>().mapId == guildLand) return;
  if (Openings::pick(opener()))
    views.open("guide_main_notice");
  else
    views.close("guide_main_notice");
}

// Only opens the popup; unlike the bubble, it isn't closed here when nothing is left to announce.
void NoviceController::showForceNoticeView() {
  if (getForceNoticeSys()) the<ViewManager>().open("guide_force_open");
}
void NoviceController::checkSysWeakBuble() {
  if (getBubbleTipCfg())
    the<ViewManager>().open("guide_bubble_tip");
  else
    the<ViewManager>().close("guide_bubble_tip");
}

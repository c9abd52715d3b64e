#include "qngame/screen/NoviceGuide/GuideOffers.h"

#include "core/data/gamedata.h"
#include "qngame/screen/Bubbles/VipActiveController.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/world/TransportUtil.h"

static const Controller<GuideOffers> controller{126};

GuideOffers::GuideOffers() { listen<&GuideOffers::onFeast>(); }
void GuideOffers::reset() {
  isFirstChargeSeen = isGodSuitSeen = false;
  feast = {};
}

bool GuideOffers::checkShouChongIsShow() const {
  const bool isKnown = the<MainPlayData>().hasModuleData(MODULE_TYPE_TOTAL_FIRST_CHARGE);  // whether the server has sent what was paid
  if (!isKnown || !TransportUtil::is_open_sys(SYS_FIRST_CHARGE)) return false;
  if (isFirstChargeSeen) return false;
  const bool isRewardTaken = ask(Ask::IsgetSCAwardByType{1});
  return !isRewardTaken;
}

/// In the server's first week, the boss feast has a bubble at the button of the opening activities.
void GuideOffers::showBSSYTipView(bool show) {
  constexpr i64 week = 7;
  const bool wasHidden = feast.wanted && !*feast.wanted;
  if (!show && wasHidden) return;  // the bubble has been closed already
  feast.wanted = show;
  feast.shown = show && TransportUtil::is_open_sys({SYS_ACTIVITY, 1}) && the<GameData>().getServerStartDayWithZone() <= week;
  if (feast.shown)
    the<VipActiveController>().resultShowADLogic(BUTTON_KFHD);
  else
    ask(Ask::closeADView{BUTTON_KFHD});
}

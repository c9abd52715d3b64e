#include "qngame/screen/NoviceGuide/GuideOffers.h"

#include "core/data/gamedata.h"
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
  return the<MainPlayData>().hasModuleData(MODULE_TYPE_TOTAL_FIRST_CHARGE) && TransportUtil::is_open_sys(SYS_FIRST_CHARGE) &&
         !ask(Ask::IsgetSCAwardByType{1}) && !isFirstChargeSeen;
}

/// In the server's first week, the boss feast has a bubble at the button of the opening activities.
void GuideOffers::showBSSYTipView(bool show) {
  constexpr i64 week = 7;
  if (!show && !std::exchange(feast.wanted, show).value_or(true)) return;
  feast.wanted = show;
  feast.shown = show && TransportUtil::is_open_sys({SYS_ACTIVITY, 1}) && the<GameData>().getServerStartDayWithZone() <= week;
  if (feast.shown)
    ask(Ask::openADView{BUTTON_KFHD});
  else
    ask(Ask::closeADView{BUTTON_KFHD});
}

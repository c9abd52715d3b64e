#include "qngame/growth/LegendEquip/LegendEquipController.h"

#include "core/ui/view.h"
#include "qngame/growth/LegendEquip/LegendEquipConst.h"
#include "qngame/shared/common/setController.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/tips/Success.h"

static const Controller<LegendEquipController> controller{120};

LegendEquipController::LegendEquipController() {
  using Me = LegendEquipController;
  listen<&Me::updateSuc, &Me::onSynchroEnd, &Me::updateItem>();
}
/// Celebrates a success on one of the window's pages.
void LegendEquipController::updateSuc(const Event::OPTION_SUC& e) {
  const auto& views = the<ViewManager>();
  const auto isAnyOpen = [&](auto... names) { return (views.isOpened(names) || ...); };
  if ((e.opt_id != OP_HC_SUC && e.opt_id != OP_UP_SUC) || !isAnyOpen("LegendEquipBaseView")) return;
  // where the burst and the hammer's blow appear, in pixels from the middle of the screen
  constexpr int burst = -120;
  if (isAnyOpen("SXSynthesis", "SXSynthesis2")) return showSuccess(burst);
  ScreenPlace blow{190, -116};
  if (isAnyOpen("MainJinjieEquipPage2", "MainJinjieEquipPage", "HeroMenuView2", "HeroJinjieEquipPage")) blow = {10, -136};
  if (isAnyOpen("FabaoEquipeView")) blow = {20, -100};
  showSuccess(burst, blow);
}
/// Notes in a setting that a god weapon or god armour has been worn. The player and the hero each have a setting.
void LegendEquipController::updateReXueWearTag(PackageType package) {
  if (package != PACKAGE_TYPE_RXSZ && package != PACKAGE_TYPE_HERO_SZ) return;
  const SetKey key = package == PACKAGE_TYPE_RXSZ ? SET_TYPE_REXUE_WEAR_SET : SET_TYPE_HERO_REXUE_WEAR_SET;
  auto& settings = the<setController>();
  const auto isWorn = [package](i64 place) { return bool(the<BagController>().getHasWearEquipByPos(place, package)); };
  if (!settings.getValueByKey(key) && std::ranges::any_of(LegendEquipConst::godPieces, isWorn)) settings.setSetValue(key, 1);
}

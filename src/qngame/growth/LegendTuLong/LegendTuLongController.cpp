#include "qngame/growth/LegendTuLong/LegendTuLongController.h"

#include "core/ui/reddot.h"
#include "qngame/growth/LegendTuLong/Dragon.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/Wearable.h"
#include "qngame/shared/tips/Success.h"
#include "qngame/shared/world/TransportUtil.h"

static const Controller<LegendTuLongController> controller{194};
static const HudNotice notice{ChatViewTips::tulongEquip, "屠龙装备", []() -> std::string_view {
                                return the<LegendTuLongController>().checkTLSZ() ? "@use,3,71,2,1" : "@use,3,71,1,1";
                              }};

static bool canRise() { return DragonForge({myself()}, DragonForge::kinds[0]).isRed(); }
static bool canMake() { return std::ranges::any_of(DragonForge({myself()}, DragonForge::kinds[1]).steps, &Step::invites); }

LegendTuLongController::LegendTuLongController() : rises(canRise), makes(canMake) {
  using Me = LegendTuLongController;
  receive<&Me::dragon_inherit_succ>();
  listen<&Me::updateItem, &Me::updateSuc, &Me::onOpen, &Me::ckeckTLALL>();
  replies<&Me::onRise, &Me::onMake, &Me::onWorn, &Me::onOffer>(this);
  redDots<&Me::checkTLSZ, &Me::checkTLSBSJ>(this);
}
void LegendTuLongController::dragon_inherit_succ(const s2c::dragon_inherit_succ& m) {
  const auto item = the<BagController>().getItemDataByItemId(m.item_id);
  if (item && item->package_type == dragonPackage(OfPlayer)) open(Open::LegendTuLongSuc{*item, true});
}
void LegendTuLongController::updateItem(const Event::UpdateItemEnd& e) {
  const bool hero = e.package_type == dragonPackage(OfHero);
  if (!hero && e.package_type != dragonPackage(OfPlayer)) return;
  for (auto& item : e.items)
    if (item.type == ITEM_INFO_ADD && checkTheEquipIsFitByType(item.item_type, ITEM_SORT_DRAGON_SLAYER))
      open(Open::LegendTuLongSuc{item, false, hero});
}
void LegendTuLongController::updateSuc(const Event::OPTION_SUC& e) {
  auto& views = the<ViewManager>();
  if (e.opt_id != OP_HC_SUC && e.opt_id != OP_UP_SUC) return;
  if (views.isOpened("LegendTLUpView") || views.isOpened("LegendTLHCView")) showSuccess(-120, ScreenPlace{190, -116});
}
/// Opening the window ends the guide that leads to it.
void LegendTuLongController::onOpen(const Event::UIOpen& e) {
  if (e.name.starts_with("TLquipBaseView")) the<ViewManager>().close("guide_ssz_view");
}
void LegendTuLongController::ckeckTLALL(const Event::FactsChange&) {
  const bool calls = TransportUtil::is_open_sys(SYS_TULONG) && (rises() || makes());
  if (calls)
    the<HudController>().addMainTipIcon(ChatViewTips::tulongEquip);
  else
    the<HudController>().removeMainTipIcon(ChatViewTips::tulongEquip);
}
bool LegendTuLongController::onWorn(const Ask::checkHaveTLEquip&) {
  return DragonForge({myself()}, DragonForge::kinds[0]).steps.front().place;
}
/// Offers to let a dragon-slayer piece carry a better ordinary piece. Otherwise the player would be offered to wear that one instead.
bool LegendTuLongController::onOffer(const Ask::offerToCarry& q) {
  const bool fits = bool(carrierNow(q.item));
  if (fits) open(Open::LegendTuLongQuickCC{q.item});
  return fits;
}

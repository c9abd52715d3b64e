#include "qngame/growth/LegendTuLong/LegendTuLongController.h"

#include "core/ui/reddot.h"
#include "qngame/growth/LegendTuLong/Dragon.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/Wearable.h"
#include "qngame/shared/world/TransportUtil.h"

static const Controller<LegendTuLongController> controller{194};
static constexpr std::string_view toRaise = "@use,3,71,2,1", toMake = "@use,3,71,1,1";
static const HudNotice notice{ChatViewTips::tulongEquip, "屠龙装备",
                              [] { return the<LegendTuLongController>().checkTLSZ() ? toRaise : toMake; },
                              [] { return the<LegendTuLongController>().ckeckTLALL(); }};

static bool isPieceToRaise() { return DragonForge({myself()}, DragonForge::raising).isRed(); }
static bool isPieceToMake() { return DragonForge({myself()}, DragonForge::making).isRed(); }

LegendTuLongController::LegendTuLongController() : canRaise(isPieceToRaise), canMake(isPieceToMake) {
  using Me = LegendTuLongController;
  receive<&Me::dragon_inherit_succ>();
  listen<&Me::updateItem, &Me::onOpen>();
  replies<&Me::onRise, &Me::onMake, &Me::onWorn, &Me::onOffer>(this);
  redDots<&Me::checkTLSZ, &Me::checkTLSBSJ>(this);
}
/// Announces that a piece of the player carries another one now. The hero's pieces aren't announced.
void LegendTuLongController::dragon_inherit_succ(const s2c::dragon_inherit_succ& m) {
  const auto item = the<BagController>().getItemDataByItemId(m.item_id);
  if (item && item->package_type == dragonPackage(OfPlayer)) open(Open::LegendTuLongSuc{.item = *item, .inherited = true});
}
void LegendTuLongController::updateItem(const Event::UpdateItemEnd& e) {
  const bool hero = e.package_type == dragonPackage(OfHero);
  if (!hero && e.package_type != dragonPackage(OfPlayer)) return;
  for (auto& item : e.items)
    if (item.type == ITEM_INFO_ADD && checkTheEquipIsFitByType(item.item_type, ITEM_SORT_DRAGON_SLAYER))
      open(Open::LegendTuLongSuc{.item = item, .hero = hero});
}
/// Opening the player's or the hero's window closes the bubble that advertises god weapons.
void LegendTuLongController::onOpen(const Event::UIOpen& e) {
  if (e.name.starts_with("TLquipBaseView")) the<ViewManager>().close("guide_ssz_view");
}
bool LegendTuLongController::ckeckTLALL() { return TransportUtil::is_open_sys(SYS_TULONG) && (canRaise() || canMake()); }
bool LegendTuLongController::onWorn(const Ask::checkHaveTLEquip&) {
  return DragonForge({myself()}, DragonForge::raising).steps.front().place != 0;  // 0 if no piece is worn
}
/// Offers to let a worn dragon-slayer piece carry this ordinary piece, if that is a gain. Otherwise the player gets the usual offer to wear
/// the ordinary piece.
bool LegendTuLongController::onOffer(const Ask::offerToCarry& q) {
  const bool fits = bool(carrierNow(q.item));
  if (fits) open(Open::LegendTuLongQuickCC{q.item});
  return fits;
}

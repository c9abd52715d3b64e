/*
 * Ties the badges of the combo set to checks on the current player. Each check builds its facts
 * anew from myself(), and the one for any place joins raising and exchanging.
 */
#include "qngame/growth/CombineEquip/CombineEquipController.h"

#include "core/ui/reddot.h"
#include "qngame/growth/CombineEquip/Combine.h"

static const Controller<CombineEquipController> controller{204};

static bool canActivate() {
  // An activated skill puts the badge out even if another book is still in the bag.
  return myself().numbers(MODULE_TYPE_LEGEND_ITEM)[LEGEND_ITEM_COMBO] != COMBO_ACTIVATED && myself().owned(CombineEquipConst::ITEM_ID) > 0;
}
static bool canExchange() { return ComboExchange(myself()).isRed(); }
static bool canRise() {
  return std::ranges::any_of(ComboSet(myself()).pieces, [](auto& piece) { return piece.isWorn() && piece.isReady(); });
}
/// Whether a worn piece can be raised, or a piece can be made for an empty place.
static bool isAnyPlaceReady() { return canRise() || canExchange(); }

CombineEquipController::CombineEquipController()
    : activation(canActivate), exchange(canExchange), upgrade(canRise), anyPlace(isAnyPlaceReady) {
  using Me = CombineEquipController;
  redDots<&Me::checkCombineActiveRed, &Me::checkCombineDHRed, &Me::checkCombineFJRed, &Me::checkCombineSJRed, &Me::checkHeji>(this);
}

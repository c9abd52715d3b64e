/*
 * Looks up the packs of an open day with their decoration, and counts what the player has bought
 * today. The HUD offer lasts only while TodaysPacks has a next pack.
 */
#include "qngame/events/XianShiTeHui/XianShiTeHuiController.h"

#include "core/ui/reddot.h"
#include "qngame/shared/world/TransportUtil.h"

static const Controller<XianShiTeHuiController> controller{207};
static const HudOffer offer{BUTTON_LIMITED_PACKS, SYS_LIMITED_PACKS, "限时特惠", [] { return TodaysPacks(myself()).next() != nullptr; }};

XianShiTeHuiController::XianShiTeHuiController() { redDots<&XianShiTeHuiController::checkXianShiBuyRed>(this); }

const std::vector<LimitedPack>* limitedPacksOf(i64 openDay) {
  const auto& packs = entryOrEmpty<std::vector<LimitedPack>>("XianShiTeHui", "X_LIMIT_TIME_GIFT", openDay);
  // An empty list becomes null because placeOfOffer subtracts 1 from the size, which would wrap
  // around at 0.
  return packs.empty() ? nullptr : &packs;
}
const LimitedPackShow& showOfPack(i64 openDay, size_t place) {
  static const LimitedPackShow nothing;
  const auto& shows = entryOrEmpty<std::vector<LimitedPackShow>>("XianShiTeHui", "XSTH_SHOW_CONFIG", openDay);
  return place < shows.size() ? shows[place] : nothing;
}
TodaysPacks::TodaysPacks(const PlayerFacts& who) : packs(limitedPacksOf(who.openDay())) {
  // A negative count cast to size_t would be huge, and next() would find no pack.
  bought = size_t(std::max<i64>(0, who.timesToday({MODULE_TYPE_CHARGE_TYPE_6, PACKS_DAY, PACKS_BOUGHT})));
}

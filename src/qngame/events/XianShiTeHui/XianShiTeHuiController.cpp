#include "qngame/events/XianShiTeHui/XianShiTeHuiController.h"

#include "core/ui/reddot.h"
#include "qngame/shared/world/TransportUtil.h"

static const Controller<XianShiTeHuiController> controller{207};
static const HudOffer offer{BUTTON_LIMITED_PACKS, SYS_LIMITED_PACKS, "限时特惠", [] { return TodaysPacks(myself()).next() != nullptr; }};

XianShiTeHuiController::XianShiTeHuiController() { redDots<&XianShiTeHuiController::checkXianShiBuyRed>(this); }

const std::vector<LimitedPack>* limitedPacksOf(i64 openDay) {
  const auto& days = literalOrEmpty<std::map<i64, std::vector<LimitedPack>>>("XianShiTeHui", "X_LIMIT_TIME_GIFT");
  const auto day = days.find(openDay);
  return day != days.end() && !day->second.empty() ? &day->second : nullptr;
}
const LimitedPackShow& showOfPack(i64 openDay, size_t place) {
  static const LimitedPackShow nothing;
  const auto& days = literalOrEmpty<std::map<i64, std::vector<LimitedPackShow>>>("XianShiTeHui", "XSTH_SHOW_CONFIG");
  const auto day = days.find(openDay);
  return day != days.end() && place < day->second.size() ? day->second[place] : nothing;
}
TodaysPacks::TodaysPacks(const PlayerFacts& who) : packs(limitedPacksOf(who.openDay())) {
  bought = size_t(std::max<i64>(0, who.timesToday({MODULE_TYPE_CHARGE_TYPE_6, PACKS_DAY, PACKS_BOUGHT})));
}

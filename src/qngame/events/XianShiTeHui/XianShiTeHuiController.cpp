#include "qngame/events/XianShiTeHui/XianShiTeHuiController.h"

#include "core/ui/reddot.h"
#include "qngame/shared/world/TransportUtil.h"

static const Controller<XianShiTeHuiController> controller{207};
static const HudOffer offer{BUTTON_LIMITED_PACKS, SYS_LIMITED_PACKS, "限时特惠", [] { return TodaysPacks(myself()).next() != nullptr; }};

XianShiTeHuiController::XianShiTeHuiController() { redDots<&XianShiTeHuiController::checkXianShiBuyRed>(this); }

TodaysPacks::TodaysPacks(const PlayerFacts& who) {
  const auto& days = literal<std::vector<std::vector<LimitedPack>>>(the<ConfigManager>().literal("XianShiTeHui"));
  const i64 today = who.openDay();
  if (hasPlace(days, today)) packs = &nth(days, today);
  bought = size_t(std::max<i64>(0, who.timesToday({MODULE_TYPE_CHARGE_TYPE_6, PACKS_DAY, PACKS_BOUGHT})));
}

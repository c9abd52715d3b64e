/*
 * Finds the packs on sale today, by the days since the server opened, and how many of them the
 * player has bought.
 */
#include "qngame/XianShiTeHui/XianShiTeHuiController.h"

#include "core/ui/reddot.h"
#include "qngame/shared/character/Days.h"

static const Module<XianShiTeHuiController> module{207};

XianShiTeHuiController::XianShiTeHuiController() { redDots<&XianShiTeHuiController::checkXianShiBuyRed>(this); }

TodaysPacks::TodaysPacks(const PlayerFacts& who) {
  const auto& days = literal<std::vector<std::vector<LimitedPack>>>(the<ConfigManager>().literal("XianShiTeHui"));
  const i64 today = getOpenDay(who);
  // Day 1 is the first list. On days outside the lists packs isn't set.
  if (today >= 1 && today <= i64(days.size())) packs = &days[size_t(today - 1)];
  const Numbers& numbers = who.numbers(MODULE_TYPE_CHARGE_TYPE_6);
  // The stored count belongs to the stored day, so yesterday's purchases don't count.
  if (isToday(numbers[PACKS_DAY], who)) bought = size_t(std::max<i64>(0, numbers[PACKS_BOUGHT]));
}

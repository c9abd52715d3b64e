#include "qngame/contests/LCZB/LCZBConst.h"

#include "core/data/gamedata.h"
#include "core/data/time.h"
#include "qngame/shared/common/Ask.h"
#include "qngame/shared/world/ActivityData.h"

std::span<const std::vector<Item>> LCZBConst::LCBZ_AWARD() {
  static const std::vector<Item> tiers[] = {
      {{.item_type = 60203017, .item_num = 1},
       {.item_type = Diamond, .item_num = 10000},
       {.item_type = Badge, .item_num = 100000},
       {.item_type = 60280001, .item_num = 50}},
      {{.item_type = Diamond, .item_num = 2000}, {.item_type = Badge, .item_num = 50000}, {.item_type = 60280001, .item_num = 20}},
      {{.item_type = Diamond, .item_num = 1000}, {.item_type = Badge, .item_num = 25000}, {.item_type = 60280001, .item_num = 10}}};
  return tiers;
}
std::vector<Item> LCZBConst::GR_RANK_AWARD(i64 rank) {
  constexpr std::pair<i64, i64> nums[] = {{100, 10}, {90, 9}, {80, 8}, {75, 7}, {70, 6}, {60, 5}};
  const auto [first, second] = nth(nums, std::min<i64>(rank, std::ssize(nums)));
  return {{.item_type = 60161002, .item_num = first}, {.item_type = 60012005, .item_num = second}};
}

namespace {
constexpr i64 warRow = 61, firstWarDay = 10;

/// The day from which the first war is counted: it falls on the first war's weekday after the servers have met. 0 before that.
double getTheLatestOpenDay(i64 weekday) {
  const i64 merged = the<GameData>().getMergeTimeStamp();
  if (!the<GameData>().getServerMergetCnt()) return 0;
  const double met = Time::getZoreTime(double(merged));
  return met + double((weekday - Time::getweekday(met) + 7) % 7 - (firstWarDay - 1)) * Time::day;
}
}  // namespace

DragonCityTime getNextDragonCityWar() {
  if (ask(Ask::getActIsOpen{LCZBConst::war})) return {"活动进行中"};
  const auto row = getActivityShowDataById(warRow);
  if (!row) return {};
  const i64 weekday = (*row)->time_day[0];
  const double now = the<GameData>().getServerTime(), counted = getTheLatestOpenDay(weekday);
  if (!counted) return {"跨服后开启", true};
  const double today = Time::getZoreTime(now), first = counted + (firstWarDay - 1) * Time::day;
  const double date =
      now <= first + Time::secondsOf((*row)->time_start) ? first : today + double(weekday - Time::getweekday(now)) * Time::day;
  const double start = date + Time::secondsOf((*row)->time_start), end = date + Time::secondsOf((*row)->time_end);
  if (now > end) return {"已结束", true};
  const i64 days = now >= start ? 0 : i64((date - today) / Time::day);
  if (days > 0) return {text("%s(%s天后)", Time::getTimeStamp(start), days)};
  return {text("%s(今晚)", Time::getRemainTime3(start)), false, true};
}

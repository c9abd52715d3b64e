#include "qngame/contests/LCZB/LCZBConst.h"

#include "core/data/gamedata.h"
#include "core/data/time.h"
#include "qngame/shared/common/FeatureQuestions.h"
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
constexpr i64 warAcross = 61;
double startOf(const ActivityShowData& row, double date) { return date + Time::secondsOf(row.time_start); }
/// The next war in the table of daily events. Before the first merge it has all wars; after a merge only the war of the sixth day, whatever
/// weekday that is.
std::optional<double> nextInCalendar(double now) {
  constexpr i64 weeks = 2;
  const auto& server = the<GameData>();
  const bool merged = server.getServerMergetCnt() > 0;
  for (i64 days = 0; days <= weeks * 7; ++days) {
    const double date = Time::getZoreTime(now) + double(days * Time::day);
    const ActivityAge then{.curTime = date,
                           .openDay = server.getServerStartDay() + days,
                           .mergeDay = merged ? server.getServerMergetDay() + days : 0,
                           .onlyCompareDay = true};
    for (auto& held : getActivityShowData(Activity_Type_Limit, then))
      if (const double start = startOf(*held.row, date); held->liveness_id == LCZBConst::war && now < start) return start;
  }
  return {};
}
/// The first war after a merge is held on its next weekday. Later on this is the war of the current week, even if it is over.
double nextAcross(double now) {
  const auto& row = *getActivityShowDataById(warAcross)->row;
  const i64 weekday = row.time_day[0];
  const double met = Time::getZoreTime(double(the<GameData>().getMergeTimeStamp()));
  const double first = startOf(row, met + double((weekday - Time::getweekday(met) + 7) % 7) * Time::day);
  return now <= first ? first : startOf(row, Time::getZoreTime(now) + double(weekday - Time::getweekday(now)) * Time::day);
}
/// After the weekly war the next one is announced on Monday, unless the war of a sixth day comes earlier.
std::optional<double> nextWar(double now) {
  const auto next = nextInCalendar(now);
  if (!the<GameData>().getServerMergetCnt()) return next;
  const double across = nextAcross(now), weekly = now < across ? across : across + 7 * Time::day;
  return next && *next < weekly ? next : across;
}
}  // namespace

bool isWarToday() {
  const auto today = getActivityShowData(Activity_Type_Limit);
  return std::ranges::any_of(today, [](auto& held) { return held->liveness_id == LCZBConst::war; });
}
DragonCityTime getNextDragonCityWar() {
  if (ask(Ask::getActIsOpen{LCZBConst::war})) return {"活动进行中"};
  const double now = the<GameData>().getServerTime();
  const auto next = nextWar(now);
  if (!next) return {"跨服后开启", true};
  const double start = *next;
  if (now >= start) return {"已结束", true};
  const i64 days = Time::daysBetween(now, start);
  if (days > 0) return {text("%s(%s天后)", Time::getTimeStamp(start), days)};
  return {text("%s(今晚)", Time::getRemainTime3(start)), false, true};
}

#include "qngame/contests/LCZB/LCZBConst.h"

#include "core/data/gamedata.h"
#include "core/data/time.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/world/ActivityData.h"

std::span<const std::vector<Item>> LCZBConst::LCBZ_AWARD() {
  constexpr i64 robeOfLords = 60203017, spiritStone = 60280001;
  static const std::vector<Item> tiers[] = {
      {{.item_type = robeOfLords, .item_num = 1},
       {.item_type = Diamond, .item_num = 10000},
       {.item_type = Badge, .item_num = 100000},
       {.item_type = spiritStone, .item_num = 50}},
      {{.item_type = Diamond, .item_num = 2000}, {.item_type = Badge, .item_num = 50000}, {.item_type = spiritStone, .item_num = 20}},
      {{.item_type = Diamond, .item_num = 1000}, {.item_type = Badge, .item_num = 25000}, {.item_type = spiritStone, .item_num = 10}}};
  return tiers;
}
std::vector<Item> LCZBConst::GR_RANK_AWARD(i64 rank) {
  constexpr i64 featherPill = 60161002, chestOfYuanBao = 60012005;
  constexpr std::pair<i64, i64> nums[] = {{100, 10}, {90, 9}, {80, 8}, {75, 7}, {70, 6}, {60, 5}};
  const auto [pills, chests] = nth(nums, std::min<i64>(rank, std::ssize(nums)));
  return {{.item_type = featherPill, .item_num = pills}, {.item_type = chestOfYuanBao, .item_num = chests}};
}

namespace {
constexpr i64 warAcross = 61;  // the weekly war of merged servers, in the table of daily events
double startOf(const ActivityShowData& row, double date) { return date + Time::secondsOf(row.time_start); }
/// The next war in the table of daily events. For servers that were never merged, the table has all wars. For merged ones it has only the
/// war of the sixth day after the merge, on whatever weekday that is.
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
/// When this week's war of merged servers begins, even if it is over. Until the first war after the merge has begun, returns when that one
/// begins. Nothing if the table has no such war.
std::optional<double> startOfWeeklyWar(double now) {
  const auto war = getActivityShowDataById(warAcross);
  if (!war || war->row->time_day.empty()) return {};
  const auto& row = *war->row;
  const i64 weekday = row.time_day[0];
  const double merged = Time::getZoreTime(double(the<GameData>().getMergeTimeStamp()));
  const i64 daysToFirst = (weekday - Time::getweekday(merged) + 7) % 7;
  const double first = startOf(row, merged + double(daysToFirst) * Time::day);
  if (now <= first) return first;
  const i64 daysFromToday = weekday - Time::getweekday(now);
  return startOf(row, Time::getZoreTime(now) + double(daysFromToday) * Time::day);
}
/// The war that the page announces: on merged servers mostly the weekly one.
std::optional<double> announcedWar(double now) {
  const auto inCalendar = nextInCalendar(now);
  const bool isMerged = the<GameData>().getServerMergetCnt() != 0;
  if (!isMerged) return inCalendar;
  const auto ofThisWeek = startOfWeeklyWar(now);
  if (!ofThisWeek) return inCalendar;
  const double nextWeekly = now < *ofThisWeek ? *ofThisWeek : *ofThisWeek + 7 * Time::day;
  if (inCalendar && *inCalendar < nextWeekly) return inCalendar;  // the war of the sixth day after the merge
  return ofThisWeek;                                              // even if it is over: the page says so until the week ends
}
}  // namespace

bool isWarToday() {
  const auto today = getActivityShowData(Activity_Type_Limit);
  return std::ranges::any_of(today, [](auto& held) { return held->liveness_id == LCZBConst::war; });
}
DragonCityTime getNextDragonCityWar() {
  if (ask(Ask::getActIsOpen{LCZBConst::war})) return {.text = "活动进行中"};
  const double now = the<GameData>().getServerTime();
  const auto announced = announcedWar(now);
  if (!announced) return {.text = "跨服后开启", .isClosed = true};
  const double start = *announced;
  if (now >= start) return {.text = "已结束", .isClosed = true};  // this week's war stays announced until the week ends
  const i64 days = Time::daysBetween(now, start);
  if (days > 0) return {.text = text("%s(%s天后)", Time::getTimeStamp(start), days)};
  return {.text = text("%s(今晚)", Time::getRemainTime3(start)), .isTonight = true};
}

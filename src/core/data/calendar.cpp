/*
 * Shifts moments by the zone so that whole days since 1970 start at midnight in UTC+8, and takes
 * the shift off again on the way back.
 */
#include "core/data/calendar.h"

#include <chrono>
#include <cmath>

namespace Time {
static constexpr double zone = 8 * hour;

i64 dayNumber(double moment) { return i64(std::floor((moment + zone) / Time::day)); }
// Rounds down for a positive b, where plain division rounds towards zero: -1 / 12 is 0 with
// remainder -1, so this gives -1.
static i64 floorDiv(i64 a, i64 b) { return a / b - (a % b < 0); }

Date breakDown(double moment) {
  const i64 day = dayNumber(moment);
  const std::chrono::year_month_day date{std::chrono::sys_days(std::chrono::days(day))};
  const i64 sinceMidnight = i64(std::floor(moment + zone - double(day) * Time::day));
  return {.year = int(date.year()),
          .month = unsigned(date.month()),
          .day = unsigned(date.day()),
          .hour = sinceMidnight / hour,
          .min = sinceMidnight / minute % 60,
          .sec = sinceMidnight % minute};
}
double compose(const Date& d) {
  // Month 13 of 2024 makes 24300 months, hence year 2025 and month 1.
  const i64 months = d.year * 12 + d.month - 1;
  const i64 year = floorDiv(months, 12);
  const std::chrono::year_month_day first{std::chrono::year(int(year)), std::chrono::month(unsigned(months - year * 12 + 1)),
                                          std::chrono::day(1)};
  // Days and the smaller units are just added, so they may be negative or too large.
  const i64 day = std::chrono::sys_days(first).time_since_epoch().count() + d.day - 1;
  return double(day) * Time::day + double(d.hour * hour + d.min * minute + d.sec) - zone;
}
i64 daysBetween(double from, double to) { return dayNumber(to) - dayNumber(from); }
i64 yyyymmdd(double moment) {
  const Date d = breakDown(moment);
  return d.year * 10000 + d.month * 100 + d.day;
}

double getZoreTime(double moment) { return double(dayNumber(moment)) * Time::day - zone; }
}  // namespace Time

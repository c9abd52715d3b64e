#pragma once
#include "base/base.h"

/// The game's calendar, which is that of UTC+8 on every device. Moments are seconds since 1970 UTC.
namespace Time {
constexpr i64 minute = 60, hour = 60 * minute, day = 24 * hour;  // in seconds
struct Date {
  i64 year = 1970, month = 1, day = 1, hour = 0, min = 0, sec = 0;
};
Date breakDown(double moment);
double compose(const Date& date);         // fields out of range carry over: day 32 of January is the first of February
i64 dayNumber(double moment);             // days since 1970
i64 daysBetween(double from, double to);  // how many midnights lie between them
i64 yyyymmdd(double moment);
constexpr Date dateOf(i64 yyyymmdd) { return {.year = yyyymmdd / 10000, .month = yyyymmdd / 100 % 100, .day = yyyymmdd % 100}; }
double getZoreTime(double moment);        // the midnight at which the day of that moment began
constexpr double secondsOf(i64 hhmmss) {  // seconds from midnight to that time: 93000 is half past nine
  return double(hhmmss / 10000 * hour + hhmmss / 100 % 100 * minute + hhmmss % 100);
}
}  // namespace Time

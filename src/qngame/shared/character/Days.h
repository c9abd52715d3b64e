#pragma once
#include "qngame/shared/character/PlayerFacts.h"

/// Days since a date, the day itself being 1.
inline i64 getPassDay(i64 yyyymmdd, const PlayerFacts& who) {
  const double begin = Time::compose({.year = yyyymmdd / 10000, .month = yyyymmdd / 100 % 100, .day = yyyymmdd % 100});
  return Time::daysBetween(begin, who.now()) + 1;
}
/// When that day since the server's opening is over. Windows count down to it.
inline double endOfOpenDay(i64 day, const PlayerFacts& who) { return double(who.calendar().open) + double(day) * Time::day; }

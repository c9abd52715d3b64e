#pragma once
#include "core/data/time.h"
#include "qngame/shared/character/PlayerFacts.h"

/// Calendar days as rules count them: the day itself is 1.
inline i64 dayFrom(double begin, const PlayerFacts& who) { return Time::daysBetween(begin, who.now()) + 1; }
inline i64 getOpenDay(const PlayerFacts& who) { return dayFrom(double(who.calendar().open), who); }
inline i64 getPassDay(i64 yyyymmdd, const PlayerFacts& who) {
  return dayFrom(Time::compose({.year = yyyymmdd / 10000, .month = yyyymmdd / 100 % 100, .day = yyyymmdd % 100}), who);
}
inline bool isToday(i64 yyyymmdd, const PlayerFacts& who) { return yyyymmdd == Time::yyyymmdd(who.now()); }
/// When an offer of the server's first days ends; windows count down to it.
inline double endOfOpenDay(i64 day, const PlayerFacts& who) { return double(who.calendar().open) + double(day) * 86400; }

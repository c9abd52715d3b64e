#pragma once
#include "qngame/shared/character/PlayerFacts.h"

/// Days since a date, the day itself being 1.
inline i64 getPassDay(i64 yyyymmdd, const PlayerFacts& who) {
  return Time::daysBetween(Time::compose(Time::dateOf(yyyymmdd)), who.now()) + 1;
}
/// The moment when that day of the server ends; the day of its opening is 1. Windows count down to this moment.
inline double endOfOpenDay(i64 day, const PlayerFacts& who) { return double(who.calendar().open) + double(day) * Time::day; }

/*
 * Derives the server's clock from the device's, and counts days by it.
 */
#include "core/data/gamedata.h"

#include "base/parts.h"
#include "core/data/calendar.h"
#include "platform/os/clock.h"

static const Service<GameData> service{Life::Run, 35};

double GameData::getServerTime() const { return knowsTime ? getCurServerTime() : 0; }
double GameData::getCurServerTime() const { return the<Clock>().wallTime() + offset; }
void GameData::setServerTime(double seconds) {
  // Only the difference is kept, so the time runs on by itself: if 1000 arrives at 990 here, the
  // offset is 10, and 995 later means 1005.
  offset = seconds - the<Clock>().wallTime();
  knowsTime = true;
}
i64 GameData::Calendar::openDay(double now) const { return open ? Time::daysBetween(double(open), now) + 1 : 1; }
// The day of the merge itself counts as 1.
i64 GameData::Calendar::mergeDay(double now) const { return merge ? Time::daysBetween(double(merge), now) + 1 : 0; }
i64 GameData::getCurrentDay() const { return Time::yyyymmdd(getCurServerTime()); }
i64 GameData::getOpenTime() const { return calendar.open ? Time::yyyymmdd(double(calendar.open)) : 0; }

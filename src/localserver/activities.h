#pragma once
#include "localserver/gameserver.h"

struct Hours {
  double begin = 0, end = 0;
};
/// Events of the day. In all of these `activity` may be the number of one event or the one that all events of its kind share.
bool isHeld(Session& session, i64 activity);
Hours hoursOf(Session& session, i64 activity);      // of today, while it is held; otherwise 0
Hours lastHoursOf(Session& session, i64 activity);  // of the latest one that is over, at most a week ago; otherwise 0
double endOf(Session& session, i64 activity);
void endEarly(Session& session, i64 activity);  // it doesn't go on today, since it is decided

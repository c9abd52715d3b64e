#pragma once
#include "localserver/gameserver.h"

struct Hours {
  double begin = 0, end = 0;
};
bool isHeld(Session& session, i64 activity);        // an event of the day runs. Here and below: by its own number or that of its kind
Hours hoursOf(Session& session, i64 activity);      // today's, of one that is held; 0 else
Hours lastHoursOf(Session& session, i64 activity);  // of the last one that is over, within a week; 0: none
double endOf(Session& session, i64 activity);
void endEarly(Session& session, i64 activity);  // for today it is decided

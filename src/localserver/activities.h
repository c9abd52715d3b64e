#pragma once
#include "localserver/gameserver.h"

struct Hours {
  double begin = 0, end = 0;
};
/// Events of the day. `activity` is the id of one event, or the liveness_id that all events of its kind share.
bool isHeld(Session& session, i64 activity);
Hours hoursOf(Session& session, i64 activity);  // today's hours of an event that is on now; 0 if it isn't
/// The hours when the event was last held; one that is still on doesn't count. 0 if there was none within the last week.
Hours lastHoursOf(Session& session, i64 activity);
double endOf(Session& session, i64 activity);   // when an event that is on now ends; 0 if it isn't on
void endEarly(Session& session, i64 activity);  // ends the event for today, since its outcome is decided
/// Whether a visit to an event of some hours is over, since the event has ended. `ends` is stored with the visit: 0 at first, then the end
/// of its event. The next event has another end, which shows that this one ended while the player was away.
bool isVisitOver(Session& session, i64 activity, double& ends);

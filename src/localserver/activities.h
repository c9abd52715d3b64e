#pragma once
#include "localserver/gameserver.h"

bool isHeld(Session& session, i64 activity);    // an event of the day runs, by its own number or that of its kind
double endOf(Session& session, i64 activity);   // of one that is held; 0 else
void endEarly(Session& session, i64 activity);  // by that of its kind: for today it is decided

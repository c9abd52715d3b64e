#pragma once
#include "localserver/gameserver.h"

/// Experience, and the levels that come with it.
void gainExperience(Session& session, i64 amount);
void tellFight(Session& session);  // the combat power, from level and equipment

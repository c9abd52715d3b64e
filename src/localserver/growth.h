#pragma once
#include "localserver/gameserver.h"

/// Experience, and the levels that come with it.
void gainExperience(Session& session, i64 amount);

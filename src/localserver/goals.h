#pragma once
#include "localserver/gameserver.h"

/// What only the server counts towards goals: their types above 100, and those of Targets.h without a rule.
void countGoal(Session& session, i64 type, i64 by = 1);

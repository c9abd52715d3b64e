#pragma once
#include "localserver/gameserver.h"
#include "qngame/shared/common/Can.h"

/// Lets the player in. `more` are points that they bring along: as many are added as there is room for, the rest stays in `more`.
Can enterDrillGround(Session& session, i64 map, i64& more);
i64 bestDrillGround(Session& session, i64 least);            // the best ground that lets the player in; `least` if none is better
i64 drillExperience(Session& session, i64 map, i64 points);  // what these points are worth there

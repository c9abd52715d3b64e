#pragma once
#include "localserver/gameserver.h"
#include "qngame/shared/common/Can.h"

/// Lets the player in. `more` are points that the player brings along: those for which there is room are added, and the rest stays in
/// `more`.
Can enterDrillGround(Session& session, i64 map, i64& more);
i64 bestDrillGround(Session& session, i64 least);            // the best ground that the player may enter; `least` if none is better
i64 drillExperience(Session& session, i64 map, i64 points);  // the experience that these points give on this ground

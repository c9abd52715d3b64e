#pragma once
#include "localserver/gameserver.h"
#include "qngame/shared/common/Can.h"

/// With points from elsewhere, as many of them as there is room for: what is left of them stays in `more`.
Can enterDrillGround(Session& session, i64 map, i64& more);
i64 bestDrillGround(Session& session, i64 least);            // that lets the player in, from this one on
i64 drillExperience(Session& session, i64 map, i64 points);  // that they bring there

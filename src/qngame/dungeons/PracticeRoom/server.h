#pragma once
#include "localserver/gameserver.h"
#include "qngame/shared/common/Can.h"

/// Lets the player onto a drill ground. pointsBrought: drill points that the player brings from elsewhere. Those for which there is room
/// are added to the player's own, and the rest stays in pointsBrought.
Can enterDrillGround(Session& session, i64 map, i64& pointsBrought);
i64 bestDrillGround(Session& session, i64 map);  // the map of the best ground that the player may enter; `map` if none is better
i64 drillExperience(Session& session, i64 map, i64 points);  // the experience that these points give on this ground

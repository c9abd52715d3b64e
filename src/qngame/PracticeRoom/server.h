#pragma once
#include "localserver/gameserver.h"
#include "qngame/shared/common/Can.h"

Can enterDrillGround(Session& session, i64 map, i64 morePoints = 0);  // with points from elsewhere

#pragma once
#include "localserver/gameserver.h"
#include "qngame/contests/Rank/RankController.h"

i64 rankOf(Session& s, i64 type, i64 openDay);  // the player's rank among all others on that day, from 1; 0: not ranked

#pragma once
#include "localserver/gameserver.h"
#include "qngame/contests/Rank/RankController.h"

i64 rankOf(Session& s, i64 type, i64 day);  // on that day of the server, from 1; 0: not ranked

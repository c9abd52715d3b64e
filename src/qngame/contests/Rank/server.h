#pragma once
#include "localserver/gameserver.h"
#include "qngame/contests/Rank/RankController.h"

i64 rankOf(Session& s, i64 type);  // from 1; 0: not ranked

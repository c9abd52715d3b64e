#pragma once
#include "localserver/gameserver.h"

constexpr i64 lifePerLevel = 500, heroLifePerLevel = 400;
constexpr i64 vipLevel = 5;                                      // of the ready character
constexpr i64 turnsOf(i64 level) { return level < 80 ? 0 : 8; }  // of reincarnation

/// Experience, and the levels that come with it.
void gainExperience(Session& session, i64 amount);
void tellFight(Session& session);  // the combat power, from level and equipment

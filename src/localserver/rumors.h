#pragma once
#include "localserver/gameserver.h"

/// Rows of RumorConfig, with utype 1 to 3, that tell of the player, never of a rival, and of what he has reached or won.
enum PlayerRumor : int { RUMOR_TURN = 100005, RUMOR_GREAT_FIND = 100006, RUMOR_HERO_TURN = 100008 };
void spread(Session& session, PlayerRumor rumor, std::string what, i64 link = 0);

#pragma once
#include "localserver/gameserver.h"

/// News about the player that everybody on the server reads: what the player has reached or won. There is no such news about rivals. Each
/// needs a row of RumorConfig with utype from 1 to 4.
enum PlayerRumor : int { RUMOR_TURN = 100005, RUMOR_GREAT_FIND = 100006, RUMOR_HERO_TURN = 100008 };
void spread(Session& session, PlayerRumor rumor, std::string what, i64 link = 0);

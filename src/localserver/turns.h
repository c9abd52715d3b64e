#pragma once
#include "localserver/gameserver.h"

/// Turns of reincarnation that the player or the hero has made. A character that begins at a high level has turns from the start.
i64 turnsOf(Character& character, bool hero);
inline i64 turnsOf(Session& session, bool hero) { return turnsOf(session.character, hero); }
i64 turnsByLevel(i64 level);                            // how many turns players usually have made at that level: all that it allows
void setTurns(Session& session, bool hero, i64 turns);  // also sends them to the client

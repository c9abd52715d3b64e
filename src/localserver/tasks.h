#pragma once
#include "localserver/gameserver.h"

/// What the character has done towards its tasks: killed a monster, gathered something, entered a place. The kinds are those of TaskReq.
void taskProgress(Session& session, i64 kind, i64 id, i64 num = 1);

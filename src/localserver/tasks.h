#pragma once
#include "localserver/gameserver.h"
#include "qngame/Task/taskController.h"

/// What the character has done towards its tasks: killed a monster, gathered something, used a system. The kinds are those of TaskReq.
void taskProgress(Session& session, i64 kind, i64 id, i64 num = 1);
i64 mainTaskOf(Session& session);

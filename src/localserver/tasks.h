#pragma once
#include "localserver/gameserver.h"
#include "qngame/world/Task/taskController.h"

/// task_event 1 is no task, but what an NPC's dialog offers first.
struct OnDialogAction : Registered<OnDialogAction> {
  explicit OnDialogAction(void (*act)(Session&)) : Registered(0), act(act) {}
  void (*act)(Session&);
};

/// What the character has done towards its tasks: killed a monster, gathered something, used a system. The kinds are those of TaskReq.
void taskProgress(Session& session, i64 kind, i64 id, i64 num = 1);
i64 mainTaskOf(Session& session);

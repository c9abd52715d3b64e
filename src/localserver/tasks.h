#pragma once
#include "localserver/gameserver.h"
#include "qngame/world/Task/taskController.h"

/// Runs when the player chooses what an NPC's dialog offers first. The client sends that as a task_event with the number 1, which is no
/// task.
struct OnDialogAction : Registered<OnDialogAction> {
  explicit OnDialogAction(void (*act)(Session&)) : Registered(0), act(act) {}
  void (*act)(Session&);
};

/// Counts for the player's task what they have done: killed a monster, gathered something, used a system. The kinds are those of TaskReq.
/// id: which monster was killed, or which thing was gathered; 0 for all other kinds.
void countForTask(Session& session, i64 kind, i64 id = 0, i64 num = 1);
void tellTasks(Session& session);  // sends the player's tasks
i64 mainTaskOf(Session& session);
i64 lastMainTaskOf(Session& session);  // the last one that the player has handed in; 0: none

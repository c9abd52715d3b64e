#pragma once
#include "localserver/gameserver.h"

/// What tasks ask for, as TaskReq numbers it.
enum TaskKind : int {
  TASK_KILL = 1,
  TASK_TALK = 2,
  TASK_RECYCLE = 8,
  TASK_ENTER = 9,
  TASK_GATHER = 11,
  // the first use of a system
  TASK_ENHANCE = 101,
  TASK_REALM,
  TASK_BOUNTY,
  TASK_CHALLENGE,
  TASK_BOSS,  // of that map
  TASK_TURN,
};
/// What the character has done towards its tasks: killed a monster, gathered something, entered a place.
void taskProgress(Session& session, i64 kind, i64 id, i64 num = 1);
i64 mainTaskOf(Session& session);

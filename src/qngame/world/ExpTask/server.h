#pragma once
#include "localserver/gameserver.h"
#include "qngame/world/Task/taskController.h"

const PlayerTask& expTaskOf(Session& session);  // the demon-slaying task of the player; id 0: none
void takeExpTaskReward(Session& session);       // and begins the next task; does nothing while the present one is under way

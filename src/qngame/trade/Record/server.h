#pragma once
#include "localserver/gameserver.h"
#include "qngame/shared/common/GameConsts.h"

/// The player, or somebody else, has won something of which others read. The latest are kept for whoever asks.
void addToLog(Session& session, RecordType type, List data, std::string_view who = {});
void forgetLog(Session& session, RecordType type);  // of what begins anew

#pragma once
#include "localserver/gameserver.h"
#include "qngame/shared/common/Awards.h"
#include "qngame/shared/common/GameConsts.h"

/// Logs what the player, or `who`, has won, for others to read. The latest entries are kept, and sent to whoever asks.
void addToLog(Session& session, RecordType type, List data, std::string_view who = {});
/// The prize of a draw as this player gets it, for the log.
Goods wonBy(const Session& session, const Goods& prize);
void forgetLog(Session& session, RecordType type);  // when the draws of that type begin anew

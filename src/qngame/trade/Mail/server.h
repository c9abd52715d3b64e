#pragma once
#include "localserver/gameserver.h"

/// Sends the player goods that they have bought. They wait in the mailbox until the player takes them.
void sendLetter(Session& session, i64 item_type, i64 num);

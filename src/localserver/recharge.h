#pragma once
#include "localserver/gameserver.h"

/// What the character has paid for arrives: the diamonds, and the tier, the card or the pack itself.
void recharge(Session& session, i64 recharge);

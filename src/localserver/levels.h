#pragma once
#include "localserver/gameserver.h"

/// At once, without experience. False: there are no more.
[[nodiscard]] bool raiseLevels(Session& session, bool hero, i64 levels);

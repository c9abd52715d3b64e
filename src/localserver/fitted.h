#pragma once
#include "localserver/gameserver.h"
#include "qngame/shared/common/Item.h"

/// The same piece as that one wears it; what only the hero wears is the hero's, whoever gets it.
i64 fittedTo(const Session& session, i64 item_type, Wearer who);

#pragma once
#include "localserver/gameserver.h"
#include "qngame/shared/common/Item.h"

/// The same piece for the job and sex of `who`. What only the player or only the hero wears is made for that one in any case.
i64 fittedTo(const Session& session, i64 item_type, Wearer who);

#pragma once
#include "localserver/gameserver.h"

/// The player's full health: by the level, and by all that he wears and has raised.
i64 fullLife(Session& session);

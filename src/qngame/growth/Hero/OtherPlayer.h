#pragma once
#include "base/base.h"

/// Shows what another player wears, as for a touch on their name in a ranking. Does nothing for 0 and for the player of this client.
void lookAtPlayer(i64 playerId);

namespace Open {
struct otherHeroBaseView {
  i64 playerId = 0;
};
}  // namespace Open

#pragma once
#include "base/base.h"

/// The number of the platform that has published the player's client: s.character.temporary<Channel>().number
struct Channel {
  i64 number = 0;
};

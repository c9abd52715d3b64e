#pragma once
#include "core/ask/ask.h"

namespace Ask {
/// Whether that page of a system is closed now, for systems whose pages come and go.
struct isPageClosed {
  using Answer = bool;
  i64 system = 0, page = 0;
};
/// Whether that page of the mall sells the thing on other days, but not today.
struct isSoldAnotherDay {
  using Answer = bool;
  i64 page = 0, item_type = 0;
};
/// Whether the NPC guards the doors of boss lands, and none of these lets the player in yet.
struct isKeeperClosed {
  using Answer = bool;
  i64 npc = 0;
};
}  // namespace Ask
namespace Event {
/// The player has followed a way to where that item can be had: a long list scrolls to it.
struct WayTaken {
  i64 item_type = 0;
};
}  // namespace Event

#pragma once
#include "core/ask/ask.h"

namespace Ask {
/// Whether that page of a system is closed, where pages come and go.
struct isPageClosed {
  using Answer = bool;
  i64 system = 0, page = 0;
};
/// Whether that page of the mall has the thing, but not today.
struct isSoldAnotherDay {
  using Answer = bool;
  i64 page = 0, item_type = 0;
};
/// Whether the NPC keeps doors of boss lands of which none lets the player in yet.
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

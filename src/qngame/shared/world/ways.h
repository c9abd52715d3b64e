#pragma once
#include "base/parts.h"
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
/// The level of the strongest boss that the player can reach, among those that this page of the boss hall lists. 0 if the page lists no
/// bosses, or none that the player can reach.
struct getLevelWithinReach {
  using Answer = i64;
  i64 page = 0, tab = 0;
};
struct goHunting {  // leads the player to the field for their level, and hunts there
  using Answer = void;
};
}  // namespace Ask
/// Whether TransportUtil::jump() leads the player somewhere: to the link's own place or, while that is closed, to what ClosedLinks names.
bool canFollow(i64 link);
/// Says when an NPC lets the player in. Before that, links to the NPC aren't followed: lists leave them out, and a button shows this text.
///   const Doorkeeper keeper{[](i64 npc) { return npc == expNpc ? whenFloorsOpen() : ""; }};
struct Doorkeeper : Registered<Doorkeeper> {
  using When = std::string (*)(i64 npc);  // such as "经验副本80级开启"; "" if the NPC lets the player in, or isn't one of this feature's
  explicit Doorkeeper(When when) : Registered(0), when(when) {}
  When when;
};
namespace Event {
/// The player has followed a way to where that item can be had: a long list scrolls to it.
struct WayTaken {
  i64 item_type = 0;
};
}  // namespace Event

#pragma once
#include "core/ask/ask.h"
#include "core/net/message.h"
#include "qngame/shared/Hud/messages.h"

constexpr HudButton MODULE_BOSSWANTED{1};

namespace s2c {
struct trigger_monster_wanted_drop {  // the first kill of a wanted boss
  static constexpr MsgId id{10259};
  i64 times, pos_x, pos_y;  // times picks the picture; a cell of the map
};
}  // namespace s2c
namespace c2s {
struct take_cbtq_prize {
  static constexpr MsgId id{10513};
  i64 tier;
};
struct take_monster_wanted_prize {
  i64 group;
};
}  // namespace c2s
namespace Ask {
struct hasFirstDrop {  // an actor: a wanted boss that the player has never killed, and may get more from
  using Answer = bool;
  i64 role_id = 0;
};
}  // namespace Ask

#pragma once
#include "core/ask/ask.h"
#include "core/net/message.h"

namespace s2c {
struct trigger_monster_wanted_drop {  // the player has killed a wanted boss for the first time
  static constexpr MsgId id{10259};
  i64 times, pos_x, pos_y;  // times: chooses the picture that celebrates it; pos_x, pos_y: a cell of the map
};
}  // namespace s2c
namespace c2s {
struct take_cbtq_prize {  // takes a tier of the super-drop privilege
  static constexpr MsgId id{10513};
  i64 tier;
};
struct take_monster_wanted_prize {  // takes the reward for the first kills of a group
  i64 group;
};
}  // namespace c2s

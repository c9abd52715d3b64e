#pragma once
#include "core/net/message.h"

/// Skins that the hero wears over the clothes. Messages name a shown skin together with its look, as skin * 10 + look.
namespace s2c {
struct S2C_HERO_SKIN_INFO {
  static constexpr MsgId id{372};
  List ids, level;
};
struct S2C_HERO_SKIN_SHOW {  // the skins that a player's hero shows
  static constexpr MsgId id{373};
  i64 roleid = 0;
  List ids;
};
}  // namespace s2c
namespace c2s {
struct set_cur_hero_skin {
  i64 skin, look;
  bool on;
};
struct up_hero_skin {  // raises a skin by a level; the first one activates it
  i64 skin;
};
}  // namespace c2s

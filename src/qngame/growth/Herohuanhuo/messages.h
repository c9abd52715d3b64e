#pragma once
#include "core/net/message.h"

/// Skins of the hero, which it wears over its clothes. A skin that is shown is named with its look: skin * 10 + look.
namespace s2c {
struct S2C_HERO_SKIN_INFO {
  static constexpr MsgId id{372};
  List ids, level;
};
struct S2C_HERO_SKIN_SHOW {  // by somebody's hero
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
struct up_hero_skin {  // the next level, or the first
  i64 skin;
};
}  // namespace c2s

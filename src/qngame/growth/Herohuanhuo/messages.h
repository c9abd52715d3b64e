#pragma once
#include "core/net/message.h"
#include "qngame/shared/common/GameConsts.h"

constexpr ModuleType MODULE_TYPE_SKIN{247};  // the player's skins: the level of each, by its id, and under a RoleSkin the one that is worn
enum SkinKey : int { FOOTPRINT_KILLS = 100000 };  // FOOTPRINT_KILLS + id: how many kills have made that footprint stronger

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
struct set_cur_skin {  // these two are for the player's own skins
  i64 skin, look;
  bool on;
};
struct up_skin {
  i64 skin;
};
}  // namespace c2s

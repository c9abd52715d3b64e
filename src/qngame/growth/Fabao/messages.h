#pragma once
#include "core/net/message.h"

namespace s2c {
struct S2C_MAGIC_WEAPON_INFO {  // the refinement levels of the requested player's weapons, by position
  static constexpr MsgId id{369};
  i64 roleid = 0;
  List level;
};
}  // namespace s2c
namespace Open {
struct FabaoView {
  i64 playerId = 0;  // 0: this player
};
struct FabaoSkillView {
  i64 level = 1;
};
}  // namespace Open
namespace c2s {
struct addition_magic_weapon {
  static constexpr MsgId id{10525};
  i64 pos;
};
}  // namespace c2s

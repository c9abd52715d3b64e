#pragma once
#include "core/net/message.h"

namespace s2c {
struct update_fighting {  // comes again and again while the player fights other people
  static constexpr MsgId id{297};
};
struct show_damage {  // a blow; the client only warns the player of it, and learns by other messages how much life is left
  static constexpr MsgId id{20};
  i64 attackerId, target, damage, damage_type;
};
}  // namespace s2c
namespace c2s {
struct change_pk_mode {
  i64 mode;  // PkMode
};
}  // namespace c2s

enum PkPage : int { PK_PAGE_FIRST, PK_PAGE_BOSS, PK_PAGE_PLAYER, PK_PAGE_HERO };  // PK_PAGE_FIRST: the page that suits the map
namespace Open {
struct pkListView {
  PkPage page = PK_PAGE_FIRST;
};
struct pkGuide {
  bool intro = false;  // whether the guide begins with an explanation
};
}  // namespace Open

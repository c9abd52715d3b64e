#pragma once
#include "core/net/message.h"

/// Skills can be advanced, and then rise to higher levels.
namespace s2c {
struct magic_advance_info {  // how far these skills have been advanced
  static constexpr MsgId id{290};
  List magic_types, levels;
};
struct magic_advance_result {  // a skill has just been advanced to that level
  static constexpr MsgId id{10220};
  i64 magic_type, level;
};
}  // namespace s2c
namespace c2s {
struct advance_magic {
  static constexpr MsgId id{10409};
  i64 magic_type;
};
struct learn_magic {  // learns a god skill, or raises it to that level
  i64 magic_type, level;
};
struct C2S_HERO_SETTING {  // whether the hero casts a skill by itself; flag: the skill's place in the list
  static constexpr MsgId id{214};
  i64 flag;
  bool enable;
};
}  // namespace c2s
namespace Open {
struct skillAdvSucView {
  i64 skill = 0, advance = 1;
};
}  // namespace Open
namespace Event {
struct AdvanceLevels {};  // skills have been advanced
}  // namespace Event

#pragma once
#include "core/net/message.h"

/// The hero's martial soul, and the bones that it wears.
namespace s2c {
struct S2C_BONE_INFO {  // casting levels of soul bones; a key is stage * 100 + part
  static constexpr MsgId id{366};
  i64 roleid = 0;
  List keys, lvs;
};
struct bone_result {  // the parts that the last casting has raised
  static constexpr MsgId id{10272};
  List pos_list;
};
}  // namespace s2c
namespace c2s {
struct hero_up_yuanshen_level {};  // raises the soul by a level; the first level activates it
struct up_bone_equip {             // casts every bone of that stage that can be raised
  static constexpr MsgId id{10502};
  i64 stage;
};
}  // namespace c2s
namespace Open {
struct HeroEnlivenerTipView {
  i64 index = 1;  // the soul's skill, from 1
};
}  // namespace Open
namespace Event {
struct BonesCast {
  List parts{};
};
}  // namespace Event

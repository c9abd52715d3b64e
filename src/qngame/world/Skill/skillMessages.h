#pragma once
#include "base/base.h"

namespace s2c {
struct skill_info {  // all skills of the player or of the hero
  bool hero;
  List magic_types, levels, exps, off;  // off: the skills that aren't cast automatically
};
struct skill_update {  // level 0: the skill is forgotten
  bool hero;
  i64 magic_type, level, exp;
};
struct short_cuts {
  List slots, types, ids;
};
}  // namespace s2c

namespace c2s {
struct set_short_cut {
  i64 slot, type, what;
};
struct reset_short_cuts {};
struct set_skill_status {
  i64 magic_type;
  bool on;
};
}  // namespace c2s

namespace Event {
struct SkillInfoChange {
  i64 magic_type = 0;  // 0: any skills may have changed
};
struct MainPlayerSkillUpdate {
  i64 magic_type = 0;  // 0: any skills may have changed
};
struct ShortCutsInfo {
  i64 index = 0, type = 0, id = 0;  // id 0: the slot is empty now
};
}  // namespace Event

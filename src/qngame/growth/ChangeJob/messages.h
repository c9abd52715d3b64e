#pragma once
#include "core/net/message.h"
#include "qngame/shared/common/GameConsts.h"

constexpr ModuleType MODULE_TYPE_HERO_TURNPOST{12}, MODULE_TYPE_CHANGE_JOB_TIPS{25};

/// Class change, of the player and of the hero.
namespace s2c {
struct on_tp_lv_up {  // it has risen; the numbers of its module came before
  bool is_hero;
};
}  // namespace s2c
namespace c2s {
struct finish_turn_post {};
struct commit_zz_task {  // a task that is reached; its place in the row, from 1
  i64 index;
};
struct enter_zz_chall_fb {  // the fight that such a task may ask for
  i64 stage;
};
struct hero_finish_turn_post {};
struct hero_take_lw_equip {};  // the next reward
struct up_hj_magic {};         // the combined skill, by a level
}  // namespace c2s
namespace Open {
struct ChangeJobSucView {
  bool isHero = false;
};
}  // namespace Open

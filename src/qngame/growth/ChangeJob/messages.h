#pragma once
#include "core/net/message.h"
#include "qngame/shared/common/GameConsts.h"

constexpr ModuleType MODULE_TYPE_HERO_TURNPOST{12}, MODULE_TYPE_CHANGE_JOB_TIPS{25};

/// The class change of the player and of the hero.
namespace s2c {
struct on_tp_lv_up {  // a stage has been reached; the numbers of its module were sent before
  bool is_hero;
};
}  // namespace s2c
namespace c2s {
struct finish_turn_post {};
struct commit_zz_task {  // commits a reached task; index: its place in the stage's list, from 1
  i64 index;
};
struct enter_zz_chall_fb {  // begins the trial that a task of that stage may need
  i64 stage;
};
struct hero_finish_turn_post {};
struct hero_take_lw_equip {};  // claims the hero's next reward
struct up_hj_magic {};         // raises the combined skill by a level
}  // namespace c2s
namespace Open {
struct ChangeJobSucView {
  bool isHero = false;
};
}  // namespace Open

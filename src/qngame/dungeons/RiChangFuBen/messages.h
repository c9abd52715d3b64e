#pragma once
#include "core/net/message.h"
#include "qngame/shared/common/GameConsts.h"

namespace s2c {
struct exp_copy_end {  // a run of the experience dungeon is over; MODULE_TYPE_EXP_COPY holds what it has earned
  static constexpr MsgId id{10014};
};
struct exp_copy_sao_dang_result {  // the experience dungeon was swept, without a fight
  static constexpr MsgId id{10239};
};
struct material_fb_result {  // how a run of a material dungeon has ended, and its prizes
  bool is_succ;
  List item_types, item_nums;
};
}  // namespace s2c

namespace c2s {
struct user_sao_dang_exp_fb {
  i64 stage;  // always highestCleared (RiChangFuBenConst.h)
};
struct exp_copy_change {  // gives up the experience of the last run, so that the player can make that run again
  bool asked;             // whether a question came first, which the player has confirmed
};
struct take_copy_exp {  // claims the experience of the last run
  i64 multiple;         // of a Claiming
};
struct active_exp_copy_magic {};  // buys the fire skill
struct enter_material_fb {
  i64 map_id, grade;
};
struct user_sd_material_fb {  // sweeps the dungeon: its prizes come without a fight
  i64 map_id, grade;
};
}  // namespace c2s

constexpr ModuleType MODULE_TYPE_EXP_COPY{31}, MODULE_TYPE_MATERIAL_BOSS{1};
/// Keys of MODULE_TYPE_EXP_COPY.
enum ExpCopy : int {
  EXP_COPY_EARNED = 1,     // the experience of the last run, until the player claims it
  EXP_COPY_FLOOR,          // the floor of the last run
  EXP_COPY_USED,           // how many runs the player has made today
  EXP_COPY_VIP_USED,       // how many of today's runs the player had only because of their VIP level
  EXP_COPY_FREE_USED,      // how many of today's runs were among those that every player has
  EXP_COPY_STARS,          // the stars of the last run
  EXP_COPY_MAGIC,          // 1: the player has bought the fire skill
  EXP_COPY_HIGHEST = 100,  // the highest floor that the player has cleared
  EXP_COPY_GUIDED = 1000   // 1: the last run was the one with a guide
};
/// In MODULE_TYPE_MATERIAL_BOSS, a map's number holds today's runs; this key holds the highest grade that the player has beaten there.
constexpr i64 clearedGradeKey(i64 map) { return 2000 + map; }

/// A way into a dungeon; func sends the request while the curtains are closed.
struct FubenEntry {
  std::function<void()> func{};
  // what is shown beside the dungeon's name; 0: nothing
  i64 level = 0;  // the floor of the experience dungeon
  i64 jie = 0;    // the grade of a material dungeon
};
namespace Open {
struct FubenEnterEffect {
  FubenEntry entry{};
};
struct LyfmSkilActiveView {
  std::function<void()> callback{};  // called when the player presses the button that closes the window
};
struct LyfmTipsView {
  std::string dest{};                // rich text
  std::function<void()> callback{};  // called when the player goes to buy a VIP level
};
}  // namespace Open

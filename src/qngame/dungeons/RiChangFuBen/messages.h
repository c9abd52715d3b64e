#pragma once
#include "core/net/message.h"
#include "qngame/shared/common/GameConsts.h"

namespace s2c {
struct exp_copy_end {  // a run of the experience dungeon is over; what it brought stands in MODULE_TYPE_EXP_COPY
  static constexpr MsgId id{10014};
};
struct exp_copy_sao_dang_result {  // a sweep of the experience dungeon is over
  static constexpr MsgId id{10239};
};
struct material_fb_result {
  bool is_succ;
  List item_types, item_nums;
};
}  // namespace s2c

namespace c2s {
struct user_sao_dang_exp_fb {
  i64 stage;
};
struct exp_copy_change {  // gives up what the last run has earned, to fight that run again
  bool asked;             // whether the player has confirmed that
};
struct take_copy_exp {
  i64 multiple;
};
struct active_exp_copy_magic {};
struct enter_material_fb {
  i64 map_id, grade;
};
struct user_sd_material_fb {
  i64 map_id, grade;
};
}  // namespace c2s

constexpr ModuleType MODULE_TYPE_EXP_COPY{31}, MODULE_TYPE_MATERIAL_BOSS{1};
/// Keys of MODULE_TYPE_EXP_COPY.
enum ExpCopy : int {
  EXP_COPY_EARNED = 1,  // experience of the last run, until it is claimed
  EXP_COPY_FLOOR,       // the floor of that run
  EXP_COPY_USED,        // runs today: the bought and the free ones together
  EXP_COPY_VIP_USED,
  EXP_COPY_FREE_USED,
  EXP_COPY_STARS,  // of the last run
  EXP_COPY_MAGIC,  // 1: the player has bought the fire skill
  EXP_COPY_HIGHEST = 100,
  EXP_COPY_GUIDED = 1000  // 1: the last run was the one that a guide explains
};
/// Keys of MODULE_TYPE_MATERIAL_BOSS: a map's own number counts today's runs, this one holds the highest grade that the player has cleared.
constexpr i64 clearedGradeOf(i64 map) { return 2000 + map; }

/// A way into a dungeon: func sends the request behind closed curtains.
struct FubenEntry {
  std::function<void()> func{};
  i64 level = 0, jie = 0;  // a floor or a grade, shown beside the dungeon's name
};
namespace Open {
struct FubenEnterEffect {
  FubenEntry entry{};
};
struct LyfmSkilActiveView {
  std::function<void()> callback{};  // called when the player closes it without buying
};
struct LyfmTipsView {
  std::string dest{};                // rich text
  std::function<void()> callback{};  // called when the player goes to buy a VIP level
};
}  // namespace Open

#pragma once
#include "core/net/message.h"
#include "qngame/shared/common/GameConsts.h"

namespace s2c {
struct exp_copy_end {  // a run of the experience dungeon is over; what it brought stands in its module data
  static constexpr MsgId id{10014};
};
struct exp_copy_sao_dang_result {  // a sweep is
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
struct exp_copy_change {  // the run once more, for what it left behind
  bool asked;             // the player has confirmed that its progress goes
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
  EXP_COPY_EARNED = 1,  // by the last run, until it is claimed
  EXP_COPY_FLOOR,       // of that run
  EXP_COPY_USED,        // runs today: the bought and the free ones together
  EXP_COPY_VIP_USED,
  EXP_COPY_FREE_USED,
  EXP_COPY_STARS,  // of the last run
  EXP_COPY_MAGIC,  // 1: the fire skill is bought
  EXP_COPY_HIGHEST = 100,
  EXP_COPY_GUIDED = 1000  // 1: the run is the guide's
};
/// Keys of MODULE_TYPE_MATERIAL_BOSS: a map's own number counts today's runs, this much more is its highest cleared grade.
constexpr i64 clearedGradeOf(i64 map) { return 2000 + map; }

/// A way into a dungeon: the request goes out behind closed curtains.
struct FubenEntry {
  std::function<void()> func{};
  i64 level = 0, jie = 0;  // a floor or a grade, shown beside the dungeon's name
};
namespace Open {
struct FubenEnterEffect {
  FubenEntry entry{};
};
struct LyfmSkilActiveView {
  std::function<void()> callback{};  // when the player leaves it as it is
};
struct LyfmTipsView {
  std::string dest{};                // rich text
  std::function<void()> callback{};  // when the player follows it
};
}  // namespace Open

#pragma once
#include "core/ask/ask.h"
#include "core/net/message.h"
#include "qngame/shared/common/GameConsts.h"

/// Keys of MODULE_TYPE_HEAVEN_PASS. The keys 1 to 10 stand for chapters, and hold the stars of their levels.
enum HeavenPassKey : int {
  HEAVEN_PASS_LEVELS = 0,  // how many levels the player has passed
  HEAVEN_PASS_STAR_PRIZES = 100,
  HEAVEN_PASS_STARS,
  HEAVEN_PASS_DIFFICULTY,
  HEAVEN_PASS_DAY_BOX = 104,  // the day on which the player last opened the daily box, yyyymmdd
  HEAVEN_PASS_CHAPTER_BOXES,
  HEAVEN_PASS_HELPED,    // the day on which the player last asked for help
  HEAVEN_PASS_HELP_USED  // the same day, once the help has been used
};
constexpr ModuleType MODULE_TYPE_ONHOOK_EXP{73};
/// Keys of MODULE_TYPE_ONHOOK_EXP.
enum OnHookExp : int { ONHOOK_EXP_STORED = 1, ONHOOK_EXP_CLAIMED, ONHOOK_EXP_CHANGED };
enum HeavenPassOpt : int {
  HEAVEN_PASS_FIGHT = 1,
  HEAVEN_PASS_HELP,
  HEAVEN_PASS_BOX = 4,
  HEAVEN_PASS_STAR_PRIZE,
  HEAVEN_PASS_NEXT_DIFFICULTY
};

namespace s2c {
struct chall_pass_result {
  static constexpr MsgId id{10217};
  i64 level = 1;
  bool is_succ = true;
  i64 star = 0;
  bool is_first = false;
  List drop_item_types{}, drop_item_nums{};
};
}  // namespace s2c
namespace c2s {
struct heaven_pass_opt {
  static constexpr MsgId id{10411};
  i64 opt, param1, param2;
};
struct take_onhook_exp {};
}  // namespace c2s

namespace Event {
struct PassDifficultyChosen {};  // the player has chosen a difficulty for the map of levels
struct GrailSeen {};             // the player has seen the newest tier
}  // namespace Event

namespace Open {
struct YCTGFightTips {
  i64 level = 1;
};
struct YCTGSuccess {
  s2c::chall_pass_result result{};
};
struct YCTGFail {
  s2c::chall_pass_result result{.is_succ = false};
};
struct YCTGBoxAwardView {
  i64 chapter = 1;
};
}  // namespace Open

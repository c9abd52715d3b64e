#pragma once
#include "core/ask/ask.h"
#include "core/net/message.h"
#include "qngame/shared/common/GameConsts.h"
#include "qngame/shared/common/Item.h"

/// Keys of MODULE_TYPE_HEAVEN_PASS. The keys 1 to 10 stand for chapters, and hold the stars of their levels.
enum HeavenPassKey : int {
  HEAVEN_PASS_LEVELS = 0,         // how many levels the player has passed
  HEAVEN_PASS_STAR_PRIZES = 100,  // which prizes for stars of the current difficulty have been taken
  HEAVEN_PASS_STARS,              // the stars of all difficulties together
  HEAVEN_PASS_DIFFICULTY,
  HEAVEN_PASS_DAY_BOX = 104,  // the day on which the player last opened the daily box, yyyymmdd
  HEAVEN_PASS_CHAPTER_BOXES,  // which chapters' boxes have been opened in the current difficulty
  HEAVEN_PASS_HELPED,         // the day on which the player last asked for help
  HEAVEN_PASS_HELP_USED,      // the same number as HEAVEN_PASS_HELPED once the help has been used
  HEAVEN_PASS_RELICS          // which relics have been unlocked
};
constexpr ModuleType MODULE_TYPE_ONHOOK_EXP{73};
/// Keys of MODULE_TYPE_ONHOOK_EXP.
enum OnHookExp : int {
  ONHOOK_EXP_STORED = 1,  // what the grail held when its rate last changed
  ONHOOK_EXP_CLAIMED,     // when the player last emptied it; at first, when they won their first level
  ONHOOK_EXP_CHANGED      // when its rate last changed
};
enum HeavenPassOpt : int {
  HEAVEN_PASS_FIGHT = 1,       // param1: the level
  HEAVEN_PASS_HELP,            // asks another player for help in the next fight
  HEAVEN_PASS_BOX = 4,         // param1: the chapter whose box is opened; 0: the daily box
  HEAVEN_PASS_STAR_PRIZE,      // param2: which prize, from 1
  HEAVEN_PASS_NEXT_DIFFICULTY  // unlocks the next difficulty
};

namespace s2c {
struct chall_pass_result {  // how the fight for a level has ended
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
struct unlock_relic {
  i64 type;  // a row of RelicData
};
struct take_onhook_exp {};  // empties the grail, which collects experience over time
}  // namespace c2s
inline void sendPassRequest(HeavenPassOpt what, i64 param1 = 0, i64 param2 = 0) { send<c2s::heaven_pass_opt>(i64(what), param1, param2); }

namespace Event {
struct PassDifficultyChosen {};  // the player has chosen a difficulty for the map of levels
struct GrailSeen {};             // the player has seen the newest tier of the grail
}  // namespace Event

namespace Open {
struct YCTGFightTips {
  i64 level = 1;
};
struct YCTGSuccess {
  s2c::chall_pass_result result{};
  std::vector<Item> awards{};  // of a first victory
};
struct YCTGFail {
  s2c::chall_pass_result result{.is_succ = false};
};
struct YCTGBoxAwardView {
  i64 chapter = 1;
};
}  // namespace Open

#pragma once
#include "core/data/literal.h"
#include "core/net/message.h"
#include "core/run/controller.h"
#include "qngame/shared/Hud/messages.h"
#include "qngame/shared/TargetTask/Targets.h"
#include "qngame/shared/character/Judged.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/Awards.h"

constexpr HudButton LT_BUTTON_1{1}, LT_BUTTON_2{2};

/// Goals that last for some days. They come in two series, and each series has at most one goal at a time.
namespace c2s {
struct take_time_limit_prize {  // takes the prize of series 1
  i64 id;
};
struct take_time_limit_target_prize {};  // takes the prize of series 2
}  // namespace c2s

struct TimedGoal {
  i64 req_type, req_value;
  std::optional<i64> req_value1;  // what counts, such as the grade of pieces to wear
  std::optional<i64> from;        // the server's day on which the goal begins, see firstDayOf(); it ends when the next one begins
  std::optional<i64> open_days;   // how many days the window announces; if absent, as many as the goal lasts
  std::vector<Goods> prizes;
};
/// How the window shows a goal. Pictures and figures are lists: {"a.png", x, y}. Figures can go on with their scale, and whether they are
/// mirrored, and may have the number of an effect in place of a picture.
struct TimedGoalShow {
  std::vector<std::string> btntxt;  // the text of the button while the prize waits, and until the goal is reached
  Value leftImg, rightImg, nameImg;
  std::optional<i64> need_type;  // 1: leftImg has a figure for each sex; 2: for each job
  i64 not_enough_jump_id;        // the link to where the player can work on the goal
};
struct TimedTarget {
  i64 id = 0;                           // the number of the goal
  const TimedGoal* goal = nullptr;      // null if the series has no goal now
  const TimedGoalShow* show = nullptr;  // null if its window can't be shown
  i64 from = 0, to = 0;                 // the goal's first and last day, counted from the server's opening
  double end = 0;
  i64 have = 0;
  Claim claim = Claim::Locked;
  TimedTarget(const PlayerFacts& who, i64 series);  // series: 1 or 2
  bool isOffered() const { return show && claim != Claim::Taken; }
  static constexpr i64 noLastDay = 9999;
  bool operator==(const TimedTarget&) const = default;
};
/// Whether the prize of a series' current goal was taken. MODULE_TYPE_TIME_LIMIT_TARGET has this at the key with the number of the series.
enum TimedState : int { TIMED_OPEN, TIMED_TAKEN, TIMED_EXPIRED };

class LTimeTargetController : public BaseController {
 public:
  LTimeTargetController();
  void reset() override { opened = {}; }
  /// Whether the badge of a series is lit: its prize waits, or the player hasn't seen the goal yet. isSecond: whether it is series 2.
  bool getIsCanGetAward(bool isSecond);
  void setIsOpened(bool isSecond) { opened[isSecond] = true; }

 private:
  JudgedEach<Claim> claim{[](i64 series) { return TimedTarget(myself(), series).claim; }};
  std::array<bool, 2> opened{};  // whether the player has opened the window of each series since the login
};

namespace Open {
struct TuiSongTipView {
  List links{29000012, 5000010, 35000001, 35000027, 93000103, 93000104};  // the popup shows those that help now, free ones first
};
}  // namespace Open

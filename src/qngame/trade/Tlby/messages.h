#pragma once
#include "core/net/message.h"
#include "core/ui/widget.h"
#include "qngame/shared/common/Item.h"

namespace s2c {
struct open_tlby_stage {  // somebody has unsealed a chapter
  static constexpr MsgId id{10248};
  i64 new_stage = 1;
};
struct xunbao_draw_result {
  static constexpr MsgId id{10249};
  List itemtypes{}, nums{}, super{};  // super 1: something special
};
struct xunbao_box_result {
  static constexpr MsgId id{10250};
  i64 prize = 1;  // its place in the pool of wishes, from 1
};
struct xunbao_times_result {
  static constexpr MsgId id{10257};
  i64 tier;
};
struct sync_aty_xunbao_pool {  // an activity adds prizes to the hunt; state 1: from now on; other values: no longer
  static constexpr MsgId id{10269};
  i64 aty_id, state;
};
struct fest_xunbao_result {  // a festival's extra yield of the last draw
  static constexpr MsgId id{10275};
  i64 itemtype, num;
};
}  // namespace s2c
namespace c2s {
struct open_treasure_map {
  i64 item_type;
  bool goes_on;  // true: the player is led to the place at once, without a window that shows it first
};
struct xlmb_draw {
  i64 count;
};
struct take_tlby_prize {
  i64 chapter;
};
struct take_xb_times_prize {
  i64 tier;
};
struct take_xycj_prize {
  static constexpr MsgId id{10457};
};
struct take_daren_prize {
  i64 tier;
};
}  // namespace c2s

namespace Open {
/// Items just won. If the popup is open already, it shows these instead.
struct xunBaoAwardResult {
  std::vector<Item> awards{};
  std::string value1{};                 // rich text below them
  std::string title = "yctg_txt1.png";  // a picture
  int new_line_num = 0;                 // how many items stand in a row; 0: as many as fit
  bool treasure = false;                // the items were dug out: the popup offers the next treasure map
  bool joins = false;                   // whether they join those that the popup shows already; they are announced only when it closes
};
struct TlbyAwardShowView {
  s2c::xunbao_draw_result result{};
};
struct TlbyOpenTip {
  i64 chapter = 1;
};
struct TlbyBoxView {
  i64 fulfilled = 0;  // the wish to which its arrow turns; 0: the arrow rests
};
struct xunBaoAwardTip {
  i64 tier = 1;
  W parent{};  // the box of that tier, above which the window stands
};
}  // namespace Open
namespace Event {
struct HuntDrawn {};  // the log of finds has grown
struct HuntExtra {    // a festival has added something to a draw
  Item item{};
};
}  // namespace Event

/// Keys of MODULE_TYPE_XBXT_DATA.
enum HuntKey : int { HUNT_STAGE = 1, HUNT_DRAWS, HUNT_TIERS, HUNT_WISHES, HUNT_FREE_USED, HUNT_GIFTS_TAKEN = 101 };

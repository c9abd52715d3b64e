#pragma once
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/tips/TipController.h"

/// One picture, large for a moment; then it flies into the widget `to` or, without one, fades away.
struct TipPicture {
  std::string picture;
  W to{};
  std::string words{};  // shown in place of a picture that is missing
  i64 effect = 0;       // plays where the picture lands
};

/// How a fight in a dungeon has ended.
struct DungeonResult {
  bool success = true;
  std::vector<Item> awards{};
  std::string title{}, exitText = "领取奖励", nextText = "下一层", bottom_txt{};
  std::string outcomePicture{}, exitPicture{};  // replace 挑战成功 or 挑战失败, and exitText
  i64 seconds = 0;                              // a countdown of that many seconds closes the window; 0: there is none
  Call nextFunc{};                              // what a second button does, such as going on to the next floor; without it, there is none
  Call exitFunc{};                              // runs when the window closes in any other way
};

/// With these, TipController and the other controllers of this folder open their windows. Features call those controllers.
namespace Open {
struct FloatingTips {
  std::string text{};
};
/// Shows that the player has gained an item, or that something else, called `name`, has risen by item_num. With item_num 0, `name` is a
/// goal that has just been reached.
struct GainTips {
  ItemGain gain{};
  std::string name{};
  bool isAttribute = false;  // such gains are dropped while a window is open
};
struct QuestionView {  // if secondText is empty, the question is a message with one button
  TipConfirm question{};
  const BaseView* of = nullptr;  // the view that asks, if any: the question closes with it
  std::string checkText{};       // text of a box for "not again"; empty: there is none
  bool checked = false;
  std::function<void(bool checked)> onAnswer{};
  i64 map = 0;  // the only map where the question makes sense: it is dropped when the player leaves; 0: it makes sense anywhere
};
struct TextTipsView {
  std::string text{}, title = "说明";
};
struct WaitView {
  std::string text{};
  double seconds = 20;
};
struct AutoConnectView {};
struct SelectTipView {
  TipSelect select{};
};
struct ItemTipView {
  Item item{};
  ItemTipOptions options{};
};
struct SkillTipView {
  i64 magic_type = 0, level = 1;
  std::string name{};  // such as that of an advanced skill; if empty, the one in the skill's table
};
struct GetWayView {  // shown in the middle of the screen, unless `beside` names a widget
  std::string title{};
  i64 item_type = 0;
  i64 ways = 0;  // a row of BottomData
  JumpTip beside{};
};
struct QuickBuyView {
  i64 item_type = 0, count = 1;
};
struct AwardPreview {
  TipAwards awards{};
};
struct GainedView {  // shows something new, large
  Item item{};
  std::string title = "恭喜获得";
};
struct DungeonResultView {
  DungeonResult result{};
};
struct BossNoticeView {
  List bosses{};
};
struct EffectLayer {
  i64 effect = 0;
  int x = 0, y = 0;  // how far from the middle of the screen
  std::optional<TipFly> fly{};
  std::optional<TipPicture> show{};
};
struct SmallBagView {
  SmallBag choice{};
};
}  // namespace Open

/// Call this along with the request for a purchase: it buys nothing itself. Says so if the item is sold out. If the item is used as soon as
/// it is bought, and the player can pay for it, shows that one has been used.
void buyAndUserShow(i64 item_type);

#pragma once
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/tips/TipController.h"

/// One picture, large in the middle for a moment; then it flies to its place, or up and away.
struct TipPicture {
  std::string picture;
  W to{};
  std::string words{};  // in place of a picture that is missing
};

/// How a fight in a dungeon has ended.
struct DungeonResult {
  bool success = true;
  std::vector<Item> awards{};
  std::string title{}, exitText = "领取奖励", nextText = "下一层", bottom_txt{};
  i64 seconds = 0;  // closes by itself
  Call nextFunc{};  // of a second button that goes on; there is none without it
  Call exitFunc{};  // however else it closes
};

/// How the services' windows are opened; features call their controllers.
namespace Open {
struct FloatingTips {
  std::string text{};
};
struct GainTips {  // of an item; or of what else has risen by item_num, by its name; or, with 0, just what has been reached
  ItemGain gain{};
  std::string name{};
  bool isAttribute = false;  // no news to who reads a window meanwhile
};
struct QuestionView {  // a message where secondText is empty
  TipConfirm question{};
  std::string checkText{};  // with a box for "not again"
  bool checked = false;
  std::function<void(bool checked)> onAnswer{};
  i64 map = 0;  // where it is asked, if it means nothing any more on another one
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
};
struct GetWayView {  // in the middle of the screen unless there is a widget to stand beside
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
struct GainedView {  // something new, large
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
  int x = 0, y = 0;  // from the middle of the screen
  std::optional<TipFly> fly{};
  std::optional<TipPicture> show{};
};
struct SmallBagView {
  SmallBag choice{};
};
}  // namespace Open

/// Shows that one of the item is used, where a purchase is used at once and the player can pay it; tells when it is sold out. Buys nothing.
void buyAndUserShow(i64 item_type);

#pragma once
#include "core/ask/asks.h"
#include "core/ask/gates.h"
#include "core/data/language.h"
#include "core/run/controller.h"
#include "core/ui/widget.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/common/Events.h"

using Call = std::function<void()>;

/// A question with two buttons. Each call belongs to its button; either one closes the question.
struct TipConfirm {
  std::string text;  // rich
  Call onFirst{}, onSecond{};
  std::string firstText = "确  定", secondText = "取  消", title = "提示";
  bool leaves = false;  // whether to go: the second Escape, too, means it
};
struct TipMessage {
  std::string text;
  Call onOk{};
  std::string okText = "确  定", title = "提示";
};
/// A question that can be silenced until midnight, or until the next login.
struct TipOnce {
  std::string des, key;
  Call confirmCall{}, unShowCall{}, cancleCall{};  // unShowCall runs at once while the question is silenced; without one, confirmCall
  std::string confirmText = "确  定", cancelText = "取  消", labShow{};
  bool hideLogin = false, isCheck = false;  // silenced for this login alone; ticked from the start
};
/// An item's tip with buttons of the caller's.
struct ItemTipOptions {
  bool hideboth = false, showOneBtn = false;
  std::string leftBtnTxt{}, rightBtnTxt{};
  Call leftCallBack{}, rightCallBack{}, jumpCallFunc{};
};
/// The ways to get something, beside a widget. callFunc runs when the player takes one.
struct JumpTip {
  W parent;
  i64 id;
  int offx = 0, offy = 0;
  Call callFunc{};
};
struct TipSelect {
  W parent;
  std::vector<std::string> showTab;
  std::function<void(i64)> callFunc{};  // the choice, from 1
  Call onClose{};                       // in any case
  int offx = 0, offy = 0;
};
struct ItemGain {
  i64 item_type = 0, item_num = 1;
};
struct TipAwards {
  W parent;
  std::vector<ItemGain> award;
  int offx = 0, offy = 0;
};
/// Sparks that fly from one widget into another.
struct TipFly {
  W from, to;  // without a widget, the middle of the screen
  int count = 6;
};

/// Everything that tells the player something: floating texts, questions, tips of items and skills, ways to get things, gains.
class TipController : public BaseController {
 public:
  TipController();
  void reset() override { state = {}; }

  // texts
  void showTip(std::string text);
  void showTextTips(std::string text, std::string title = "说明");
  void showMessage(TipMessage message);
  void showConfirm(TipConfirm question);
  void showOnceAgainToday(TipOnce question);
  bool getInitTag(std::string_view key) const;  // silenced now
  void setInitTag(std::string_view key, bool silenced);
  void showVipNotEnough();
  void showCZTips();  // too few diamonds
  void showWaitView(double seconds, std::string text);
  void closeWaitView();
  void showAutoConnectView();
  void closeAutoConnectView();
  void showGlobalSelectTip(TipSelect list);

  // items, skills and where to get things
  void showItemCommTips(const Item& item, ItemTipOptions options = {});
  void showItemCommTips(i64 item_type) { showItemCommTips({.item_type = item_type}); }
  void showSkillTip(i64 magic_type, i64 level);
  void showTipsGetItem(i64 item_type);  // small numbers are codes of money
  void showTipsGetItem(Money money);
  void showSources(i64 item_type);  // the same, where there may be enough
  void showTipJumpView(JumpTip tip);
  void showQuickBuyTips(i64 item_type, i64 count);
  void showBoxAwards(TipAwards preview);
  void showSetBoss(List bosses);

  // gains and effects
  void showGain(ItemGain gain);
  void showBagAddItem(const Item& item);                            // large
  void addBagAddItemCach(i64 item_type);                            // shown large when it comes, wherever it is put, if that is soon
  void showEquipWearTip(i64 item_type);                             // offers to wear one of the bag's
  void showGetEffect(i64 item_type);                                // it has come
  void showUserItemEffect(i64 item_type, i64 count);                // that many are used
  void showUserItemEffectByAward_type(i64 award_type, i64 amount);  // small numbers are codes of money
  void showPointFlyEffect(TipFly fly);
  void showItemScaleAndFly(i64 item_type, W to);                // large first, then into the widget
  void showEffect(i64 effect, int x = 0, int y = 0);            // from the middle of the screen
  void addImgFly(std::string picture, std::string words = {});  // large in the middle for a moment, then up and away
  void playerFightChange(i64 now, i64 before, bool hero = false);
  void playerAttrChange(std::vector<std::pair<std::string, i64>> gains, bool hero = false);
  void showReachingTips(std::string_view goal);  // "英雄达到2转"

  // windows that a jump has left behind: closing where it led brings them back
  void rememberBackWin(std::string_view view);
  void openBackWin();
  void clearBackWin();

 private:
  void onItems(const Event::UpdateItemEnd& e);
  void onSuccess(const Event::TIP_NOVIECE& e);
  void onPlayer(const Event::PlayerDataUpdate& e);
  void onTip(const Ask::showTip& q) { showTip(q.text); }
  void onHelp(const Ask::showHelp& q) { showTextTips(lang(q.language)); }
  void onWait(const Ask::showWaitView& q) { showWaitView(q.seconds, q.text); }
  void onWaited(const Ask::closeWaitView&) { closeWaitView(); }
  void onMessage(const Ask::showMessage& q);
  void onConfirm(const Ask::showConfirm& q);
  struct State {
    std::vector<std::string> silenced, backWins;
    std::vector<std::pair<i64, double>> expected;  // item types, and until when
  } state;
};

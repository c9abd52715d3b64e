#pragma once
#include "core/ask/corequestions.h"
#include "core/ask/gates.h"
#include "core/data/language.h"
#include "core/run/controller.h"
#include "core/ui/widget.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/common/Events.h"

class BaseView;
using Call = std::function<void()>;

/// A question with two buttons. Either button closes the question and runs its call.
struct TipConfirm {
  std::string text;  // rich text
  Call onFirst{}, onSecond{};
  std::string firstText = "确  定", secondText = "取  消", title = "提示";
  bool leaves = false;  // the question is whether to leave, so Escape means yes
};
struct TipMessage {
  std::string text;
  Call onOk{};
  std::string okText = "确  定", title = "提示";
};
/// A question that the player can silence until midnight, or until the next login.
struct TipOnce {
  std::string des, key;  // key: a name of its own, under which the question is silenced
  Call confirmCall{};
  Call unShowCall{};  // runs at once while the question is silenced; without it, confirmCall does
  Call cancleCall{};
  std::string confirmText = "确  定", cancelText = "取  消";
  std::string labShow{};   // text of the box; if empty, it says for how long the question is silenced
  bool hideLogin = false;  // silences it until the next login, not for the day
  bool isCheck = false;    // whether the box is ticked from the start
};
/// How the tip of an item differs from the usual one, such as by other buttons.
struct ItemTipOptions {
  bool hideboth = false, showOneBtn = false;
  bool isShowCompire = false;  // whether the piece that is worn in its place stands beside it, to compare
  std::string leftBtnTxt{}, rightBtnTxt{};
  Call leftCallBack{}, rightCallBack{}, jumpCallFunc{};
  std::optional<Package> packageData{};  // what the owner of the item wears; leave it empty for the player's own items
  std::string icon{};                    // in place of the item's own
};
/// The ways to get something (`id`: a row of BottomData), shown beside a widget. callFunc runs when the player takes one.
struct JumpTip {
  W parent;
  i64 id;
  int offx = 0, offy = 0;
  Call callFunc{};
  i64 material = 0;  // what the player needs from there: the mall scrolls to it, and is left out while it has none
};
struct TipSelect {
  W parent;
  std::vector<std::string> showTab;
  std::function<void(i64)> callFunc{};  // gets the number of the choice, from 1
  Call onClose{};                       // runs when the list closes, after a choice or without one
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
/// Pictures or sparks that fly from one widget into another.
struct TipFly {
  W from, to;              // without a widget, the middle of the screen
  std::string iconPath{};  // what flies; sparks while the owner hasn't brought that file
  int count = 6;
};

/// Shows messages of all kinds to the player: floating texts, questions, tips of items and skills, ways to get things, gains.
class TipController : public BaseController {
 public:
  TipController();
  void reset() override { state = {}; }

  // ---- texts ----
  void showTip(std::string text);
  void showTextTips(std::string text, std::string title = "说明");
  void showMessage(TipMessage message) { showMessage(nullptr, std::move(message)); }
  void showConfirm(TipConfirm question) { showConfirm(nullptr, std::move(question)); }
  void showOnceAgainToday(TipOnce question) { showOnceAgainToday(nullptr, std::move(question)); }
  /// Messages and questions of a view close together with it, so their calls can use the view:
  ///   tips.showConfirm(this, {.text = "确定离开吗？", .onFirst = [this] { close(); }});
  void showMessage(const BaseView* of, TipMessage message);
  void showConfirm(const BaseView* of, TipConfirm question);
  void showOnceAgainToday(const BaseView* of, TipOnce question);
  void showConfirmHere(TipConfirm question);             // asks about the present map: the question closes when the player leaves it
  bool getInitTag(std::string_view key) const;           // whether that question is silenced now
  void setInitTag(std::string_view key, bool silenced);  // true: silences it until the next login; false: lets it be asked again
  void showVipNotEnough(const BaseView* of = nullptr);
  void showCZTips(const BaseView* of = nullptr);  // says that there are too few diamonds, and leads to where they are bought
  void showWaitView(double seconds, std::string text);
  void closeWaitView();
  void showAutoConnectView();
  void closeAutoConnectView();
  void showGlobalSelectTip(TipSelect list);

  // ---- items, skills and where to get things ----
  void showItemCommTips(const Item& item, ItemTipOptions options = {});
  void showItemCommTips(i64 item_type) { showItemCommTips({.item_type = item_type}); }
  void showSkillTip(i64 magic_type, i64 level, std::string name = {});  // name: if it isn't the one in the skill's table
  void showTipsGetItem(i64 item_type);  // says that the item is lacking, and where to get it; small numbers are codes of money
  void showTipsGetItem(Money money);
  void showSources(i64 item_type);  // says where to get the item, but not that it is lacking
  void showTipJumpView(JumpTip tip);
  void showQuickBuyTips(i64 item_type, i64 count);
  void showBoxAwards(TipAwards preview);
  void showSetBoss(List bosses);

  // ---- gains and effects ----
  void showGain(ItemGain gain);
  void showBagAddItem(const Item& item);                            // shows the item large
  void addBagAddItemCach(i64 item_type);                            // if an item of that type comes within some seconds, it is shown large
  void showEquipWearTip(i64 item_type);                             // offers to put on a piece of that type from the bag
  void showGetEffect(i64 item_type);                                // shows the item's picture for a moment, as the player has got it
  void showUserItemEffect(i64 item_type, i64 count);                // shows that the player has used `count` of the item
  void showUserItemEffectByAward_type(i64 award_type, i64 amount);  // shows a gain; small numbers are codes of money
  void showPointFlyEffect(TipFly fly);
  void showItemScaleAndFly(i64 item_type, W to);      // the item's picture shows large for a moment, then flies into the widget
  void showEffect(i64 effect, int x = 0, int y = 0);  // x, y: how far from the middle of the screen
  void showEffectOverMap(i64 effect, int x = 0);      // not while a window is open, since the effect would cover the text of its page
  /// Shows a picture large for a moment, then lets it fade away; words: shown if there is no such picture.
  void addImgFly(std::string picture, std::string words = {});
  void playerFightChange(i64 now, i64 before, bool hero = false);
  void playerAttrChange(std::vector<std::pair<std::string, i64>> gains, bool hero = false);
  void showReachingTips(std::string_view goal);  // "英雄达到2转"

  // ---- windows that a jump has closed: they come back when the player closes the window to which the jump led ----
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
    std::vector<std::string> silenced;  // keys of the questions that are silenced until the next login
    std::vector<std::string> backWins;
    struct Expected {
      i64 item_type;
      double until;
    };
    std::vector<Expected> expected;  // what addBagAddItemCach() has announced
  } state;
};

/*
 * Holds three kinds of windows that need no decision from the player: a text, a wait with a time
 * limit, and a turning wheel. The text window is registered twice, as help and as a result, with
 * one class and one layout.
 */
#include "core/ui/sample.h"
#include "core/ui/view.h"
#include "qngame/shared/tips/tipViews.h"
#include "qngame/shared/tips/view/FittedArea.h"
#include "qngame/shared/tips/view/quiet.h"

namespace {
/// A help text; a touch anywhere closes it.
class TextTipsView : public BaseView {
  struct {
    W area, lab;
  } ui = bound();
  FittedArea fitted{root(), *ui.area};

 public:
  void updateView(const Open::TextTipsView& how) {
    root().setText(how.title);
    ui.lab->setText(how.text);
    // Measured after setText(), since the height depends on the new text.
    fitted.fit(ui.lab->getTextBlock().height);
  }
};
const View<TextTipsView> help{{.order = UI_ORDER_TIP, .style = Style::Prop}};
// Needs a name of its own because it shares the class with the help window. Unlike that one, it
// closes by itself after resultStays.
const View<TextTipsView> result{
    {.name = "TextResultView", .layout = "TextTipsView", .order = UI_ORDER_TIP, .style = Style::Prop, .stays = resultStays}};
const Sample sample{Open::TextTipsView{"1、每日可挑战三次<br/>2、次日零点重置"}};

/// Shows that the player has to wait for something, though not for ever.
class WaitView : public BaseView {
  struct {
    W lab, wheel;
  } ui = bound();
  Timer end;

 public:
  WaitView() { ui.wheel->runAction(Action::repeatForever(Action::rotateBy(1, 360))); }
  void updateView(const Open::WaitView& how) {
    constexpr double quick = 0.25, fading = 0.1;  // seconds; an answer that comes sooner than `quick` needs no words
    ui.lab->setText(how.text);
    // A repeated request must first stop the earlier fade, which would otherwise go on changing
    // the opacity. The content then stays invisible for 0.25 seconds and is fully visible after
    // 0.35.
    widgets.stopAllActions();
    widgets.opacity = 0;
    widgets.runAction(Action::sequence({Action::delay(quick), Action::fadeIn(fading)}));
    end = after(how.seconds, [this] { close(); });
  }
};
const View<WaitView> wait{{.order = UI_ORDER_TIP + 50, .style = Style::Modal, .isSilent = silent}};
const Sample sample2{Open::WaitView{"正在进入游戏..."}};

// Has no time limit, unlike WaitView: the wheel turns until something else closes the window.
class AutoConnectView : public BaseView {
  struct {
    W wheel;
  } ui = bound();

 public:
  AutoConnectView() { ui.wheel->runAction(Action::repeatForever(Action::rotateBy(1, 360))); }
  void updateView(const Open::AutoConnectView&) {}
};
const View<AutoConnectView> reconnect{{.order = UI_ORDER_TIP + 60, .style = Style::Modal}};
}  // namespace

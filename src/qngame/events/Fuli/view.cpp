#include "core/ui/tabs.h"
#include "qngame/events/Fuli/LoginGiftDays.h"
#include "qngame/shared/character/FactsController.h"

/// The window 福利. Jump commands name its tabs by their numbers, so the empty ones keep the others in their places.
namespace {
enum TabNumber : int { LoginGifts = 3, Missed = 6 };

class FuliWindow : public TabView {
 public:
  FuliWindow() { listen<&FuliWindow::onFacts>(); }

 private:
  /// Once all login gifts have come, their tab goes away.
  std::vector<Tab> getTabs() const override {
    auto tabs = TabView::getTabs();
    if (LoginGiftDays(myself()).isOver) nth(tabs, LoginGifts) = {};
    return tabs;
  }
  void onFacts(const Event::FactsChange&) {
    const bool isLastGiftOver = getPageIndex() == LoginGifts && LoginGiftDays(myself()).isOver;
    if (!isLastGiftOver) return;
    showTabs();
    selectPage(Missed);
  }
  /// Goals and lists of ways go on naming the login gifts.
  i64 tabOf(i64 number) const override { return number == LoginGifts && LoginGiftDays(myself()).isOver ? Missed : number; }
};
const TabWindow window{{.name = "FuliWindow", .sys_id = {SYS_FULI}, .red_dot = fuliBadge},
                       Frame::Window,
                       "福    利",
                       {{},
                        {},
                        {.title = "登录好礼", .view = "LoginGiftView", .red_dot = loginGiftBadge, .sys_id = {SYS_FULI, LoginGifts}},
                        {},
                        {},
                        {.title = "资源找回", .view = "MissedView", .red_dot = missedBadge, .sys_id = {SYS_FULI, Missed}}},
                       madeOf<FuliWindow>};
const HudOffer offer{BUTTON_FULI, SYS_FULI, "福利"};
}  // namespace

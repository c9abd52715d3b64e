#include "core/ui/tabs.h"
#include "qngame/events/Fuli/LoginGiftDays.h"
#include "qngame/shared/character/FactsController.h"

/// The window 福利.
namespace {
enum TabNumber : int { LoginGifts = 3, Missed = 6 };

class FuliWindow : public TabView {
 public:
  FuliWindow() { listen<&FuliWindow::onFacts>(); }

 private:
  /// Once all login gifts have come, their tab goes away. Jump commands of goals still name it, so the other tab takes over its number.
  std::vector<Tab> getTabs() const override {
    auto tabs = TabView::getTabs();
    if (!LoginGiftDays(myself()).isOver) return tabs;
    tabs.back().numbers.push_back(LoginGifts);
    return {tabs.back()};
  }
  void onFacts(const Event::FactsChange&) {
    if (getShownTabs().size() == getTabs().size()) return;
    showTabs();
    selectPage(1);
  }
};
const TabWindow window{
    {.name = "FuliWindow", .sys_id = {SYS_FULI}, .red_dot = fuliBadge},
    Frame::Window,
    "福    利",
    {{.title = "登录好礼", .view = "LoginGiftView", .red_dot = loginGiftBadge, .sys_id = {SYS_FULI, LoginGifts}, .numbers = {LoginGifts}},
     {.title = "资源找回", .view = "MissedView", .red_dot = missedBadge, .sys_id = {SYS_FULI, Missed}, .numbers = {Missed}}},
    madeOf<FuliWindow>};
const HudOffer offer{BUTTON_FULI, SYS_FULI, "福利"};
}  // namespace

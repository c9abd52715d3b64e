#include "core/ui/view.h"
#include "platform/widget/screen.h"
#include "qngame/shared/tips/TipController.h"

namespace {
/// Shows the server's news. Players who were away read them again when they are back on the main screen, such as how an event has ended in
/// the night.
class News : public BaseController {
 public:
  News() { receive<&News::server_tip>(); }
  void reset() override {
    unread.clear();
    waitForReturn.stop();
  }

 private:
  void server_tip(const s2c::server_tip& m) {
    constexpr double untilAway = 600, betweenLooks = 0.25;  // seconds
    const std::string news = m.text.toText();
    the<TipController>().showTip(news);
    const bool isPlayerAway = the<Screen>().getIdle() >= untilAway;
    if (!isPlayerAway) return;
    std::erase(unread, news);  // the same news are shown only once
    unread.push_back(news);
    waitForReturn = every(betweenLooks, [this] { showUnread(); });
  }
  /// Shows the unread news once the player is back: something has just been touched, and no window is open.
  void showUnread() {
    constexpr double justNow = 2;
    if (the<Screen>().getIdle() > justNow || the<ViewManager>().isWindowOpen()) return;
    for (auto& news : std::exchange(unread, {})) the<TipController>().showTip(news);
    waitForReturn.stop();
  }
  std::vector<std::string> unread;
  Timer waitForReturn;
};
const Controller<News> controller{6};
}  // namespace

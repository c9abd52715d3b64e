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
    look.stop();
  }

 private:
  void server_tip(const s2c::server_tip& m) {
    constexpr double away = 600, rhythm = 0.25;
    const std::string news = m.text.toText();
    the<TipController>().showTip(news);
    if (the<Screen>().getIdle() < away) return;
    std::erase(unread, news);
    unread.push_back(news);
    look = every(rhythm, [this] { showUnread(); });
  }
  /// Shows the unread news once the player is back: something has just been touched, and no window is open.
  void showUnread() {
    constexpr double justNow = 2;
    if (the<Screen>().getIdle() > justNow || the<ViewManager>().isWindowOpen()) return;
    for (auto& news : std::exchange(unread, {})) the<TipController>().showTip(news);
    look.stop();
  }
  std::vector<std::string> unread;
  Timer look;
};
const Controller<News> controller{6};
}  // namespace

#include "base/texts.h"
#include "core/run/game.h"
#include "platform/draw/font.h"
#include "platform/draw/paintings.h"
#include "platform/draw/sprites.h"
#include "platform/draw/tiles.h"
#include "platform/os/audio.h"
#include "platform/os/files.h"
#include "platform/widget/screen.h"

namespace {
/// In the very first session pictures and sounds are fetched while it runs: they are shown and heard as soon as they are there.
class Arrival {
 public:
  Arrival() : waiting(pause, [this] { look(); }) {}

 private:
  /// tools/art writes down how much has come.
  static void tellShare() {
    constexpr std::string_view name = "arrival";
    constexpr float wide = 420, high = 28, left = 100, above = 48;  // where neither the login nor the main screen has anything
    Widget& screen = the<Screen>().getRoot();
    const auto share = toNumber(Files::readAt(the<Files>().getWritablePath() / "art.share").value_or(""));
    if (!share || the<Paintings>().areHere()) return screen.removeMark(name);
    Widget& line = screen.mark(name, Widget::Kind::Label);
    line.setSize(wide, high);
    line.setPosition(left, screen.height - above);
    line.setText(text("正在下载游戏画面和音乐　%s%%", *share));
  }
  void look() {
    auto& paintings = the<Paintings>();
    if (paintings.areHere()) return waiting.stop();
    paintings.forget();
    tellShare();
    if (!paintings.areHere()) return;
    the<Sprites>().forget(), the<Tiles>().forget(), the<Fonts>().forget();
    the<Screen>().reloadPictures();
    the<AudioPlayerManager>().forget();
  }
  static constexpr double pause = 2;
  Timer waiting;
};
const Service<Arrival> service{Life::Game, 147};
}  // namespace

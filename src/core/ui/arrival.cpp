#include "base/texts.h"
#include "core/run/game.h"
#include "platform/draw/font.h"
#include "platform/draw/paintings.h"
#include "platform/draw/sprites.h"
#include "platform/draw/tiles.h"
#include "platform/os/audio.h"
#include "platform/os/files.h"
#include "platform/os/resourceloader.h"
#include "platform/widget/screen.h"

namespace {
/// In the very first session pictures and sounds are still being fetched. This shows and plays them as soon as they are here.
class Arrival {
 public:
  Arrival() : waiting(pause, [this] { lookForPictures(); }) {}

 private:
  /// Shows the player how much has been fetched, whenever tools/art has written a new share.
  void showShare() {
    std::error_code none;
    const auto written = std::filesystem::last_write_time(share, none);
    if (written == known) return;
    known = written;
    showPercent(toNumber(Files::readAt(share).value_or("")));
  }
  static void showPercent(std::optional<i64> percent) {  // nothing: removes the line
    constexpr std::string_view name = "arrival";
    // the line stands where neither the login nor the main screen has anything
    constexpr float wide = 420, high = 28, left = 100, above = 48;
    Widget& screen = the<Screen>().getRoot();
    if (!percent) return screen.removeMark(name);
    Widget& line = screen.mark(name, Widget::Kind::Label);
    line.setSize(wide, high);
    line.setPosition(left, screen.height - above);
    line.setText(text("正在准备游戏画面和音乐　%s%%", *percent));
  }
  /// All pictures change at once, behind a curtain.
  static void changeAllPictures() {
    constexpr double falling = 0.25;
    Widget& screen = the<Screen>().getRoot();
    Widget& curtain = screen.mark("curtain", Widget::Kind::Panel);
    curtain.setSize(screen.width, screen.height);
    curtain.background = rgb(0x0c1418);
    curtain.opacity = 0;
    curtain.runAction(Action::sequence({Action::fadeIn(falling), Action::call([&curtain] {
                                          the<Sprites>().forget();
                                          the<Tiles>().lookAgain();
                                          the<Fonts>().forget();
                                          the<Screen>().reloadPictures();
                                          liftWhenReady(curtain);
                                        })}));
  }
  /// Looks again and again whether the new pictures are ready, and then lets the curtain fade. They must be ready at two looks in a row:
  /// at a single look, one picture may just have come, and the next not be asked for yet. After the last look, the curtain fades anyway.
  static void liftWhenReady(Widget& curtain, int looksLeft = 30, bool wasReady = false) {
    constexpr double pause = 0.25, rising = 0.8;
    const bool isReady = !the<ResourceLoader>().isBusy() && the<Tiles>().areReady();
    if ((isReady && wasReady) || !looksLeft) {
      curtain.runAction(Action::sequence({Action::fadeOut(rising), Action::show(false)}));
      return;
    }
    const auto lookAgain = [&curtain, looksLeft, isReady] { liftWhenReady(curtain, looksLeft - 1, isReady); };
    curtain.runAction(Action::sequence({Action::delay(pause), Action::call(lookAgain)}));
  }
  void lookForPictures() {
    auto& paintings = the<Paintings>();
    if (paintings.areHere()) return waiting.stop();
    paintings.forget();  // so that areHere() looks into the folder again
    if (!paintings.areHere()) return showShare();
    showPercent({});  // removes the line
    changeAllPictures();
    the<AudioPlayerManager>().findFilesAnew();  // from now on, plays the sounds that came with them
  }
  static constexpr double pause = 2;
  const std::filesystem::path share = the<Files>().getWritablePath() / "art.share";
  std::filesystem::file_time_type known{};  // when the share was last written
  Timer waiting;
};
const Service<Arrival> service{Life::Game, 147};
}  // namespace

#include "core/run/game.h"
#include "platform/draw/font.h"
#include "platform/draw/paintings.h"
#include "platform/draw/sprites.h"
#include "platform/draw/tiles.h"
#include "platform/os/audio.h"
#include "platform/widget/screen.h"

namespace {
/// In the very first session pictures and sounds are fetched while it runs: they are shown and heard as soon as they are there.
class Arrival {
 public:
  Arrival() : waiting(pause, [this] { look(); }) {}

 private:
  void look() {
    auto& paintings = the<Paintings>();
    if (paintings.areHere()) return waiting.stop();
    paintings.forget();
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

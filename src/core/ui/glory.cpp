#include "core/run/game.h"
#include "core/ui/audio.h"
#include "core/ui/view.h"

namespace {
/// A window that celebrates a success has glory=1 in its layout: it stands in front of rays of light, and opens with a burst and a sound.
class Glory : public Owner {
 public:
  Glory() { listen<&Glory::onOpen>(); }

 private:
  void onOpen(const Event::UIOpen& e) {
    Widget& window = e.ui->root();
    if (!window.getIntParam("glory")) return;
    Widget& ground = window.add(std::make_unique<Widget>(Widget::Kind::Holder));  // the words stand in front of the light
    ground.setSize(window.width, window.height);
    ground.setOrder(-1);
    constexpr i64 drawnByClient = 0;  // there is no picture for this effect, so the client draws a golden burst
    ground.play({.id = drawnByClient});
    the<Audio>().playEffect("success_2");
  }
};
const Service<Glory> service{Life::Game, 148};
}  // namespace

#include "core/run/game.h"
#include "core/ui/audio.h"
#include "core/ui/view.h"

namespace {
/// A window that celebrates a success has glory=1 in its layout: it stands before rays of light, and opens with a burst and a sound.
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
    ground.play({.id = 0});
    the<Audio>().playEffect("success_2");
  }
};
const Service<Glory> service{Life::Game, 148};
}  // namespace

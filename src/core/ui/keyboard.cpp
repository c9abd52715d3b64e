#include "core/data/settings.h"
#include "core/run/game.h"
#include "core/ui/view.h"
#include "platform/draw/canvas.h"
#include "platform/os/target.h"
#include "platform/widget/screen.h"

namespace {
/// What the keys of a desktop do, as in every other program: Escape leaves the window in front, Enter confirms it, F11 fills the screen.
/// A layout says by enter=1 and escape=1 which buttons are meant; a cross needs no word.
class Keyboard : public Owner {
 public:
  Keyboard() { listen<&Keyboard::onKey>(); }

 private:
  void onKey(const Event::KeyReleased& e) {
    if (the<Target>().isPhone()) return;
    if (e.key == functionKey(11) && !the<Config>().Debug) the<Screen>().getCanvas().switchFullScreen();  // else the developers have it
    if (e.key == enterKey) press(buttonFor("enter"));
    if (e.key == escapeKey) leave();
  }
  static Widget* buttonFor(std::string_view key) {
    const auto find = [&](auto& self, Widget& w) -> Widget* {
      if (!w.visible) return nullptr;
      if (w.getIntParam(key)) return &w;
      for (auto& child : w.children)
        if (Widget* const found = self(self, *child)) return found;
      return nullptr;
    };
    BaseView* const view = the<ViewManager>().getFrontWindow();
    return view ? find(find, view->root()) : nullptr;
  }
  static void press(Widget* button) {
    if (button) (void)the<Screen>().click(*button);
  }
  static void leave() {
    if (Widget* const button = buttonFor("escape")) return press(button);
    BaseView* const view = the<ViewManager>().getFrontWindow();
    if (!view) return;
    if (Widget* const cross = closeButton(view->root()); cross && cross->isShown()) return press(cross);
    if (Widget* const only = buttonFor("enter"); only && view->getRow().isModal()) return press(only);  // a message has nothing else
    view->onBeside();
  }
};
const Service<Keyboard> keyboard{Life::Game, 91};
}  // namespace

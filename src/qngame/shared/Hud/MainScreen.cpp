#include "core/ui/popupturns.h"
#include "qngame/shared/Hud/HudController.h"

namespace {
/// The main screen consists of all views with onMain. It shows from the entry into the game world to the next login.
class MainScreen : public Owner {
 public:
  MainScreen() { listen<&MainScreen::onEnter, &MainScreen::onOpen, &MainScreen::onChange>(); }

 private:
  template <class F> void forParts(F f) {
    for (auto& [name, row] : the<ViewManager>().all())
      if (row->onMain) f(name);
  }
  void onEnter(const Event::EnterGameScene&) {
    the<HudController>().checkOpen();
    forParts([](auto name) { the<ViewManager>().open(name); });
    onChange({});
  }
  /// When the login opens, closes all other views, and drops those that still wait for their turn.
  void onOpen(const Event::UIOpenEnd& e) {
    if (e.name != "LoginView") return;
    the<ViewManager>().forgetWaiting();
    for (auto* view : std::vector(the<ViewManager>().getTopViews()))
      if (view != e.ui) view->close();
  }
  void onChange(const Event::HudChange&) {
    forParts([](auto name) {
      if (the<HudController>().isHidden(name))
        the<ViewManager>().hide(name);
      else
        the<ViewManager>().show(name);
    });
  }
};
const Service<MainScreen> screen{Life::Game, 200};
}  // namespace

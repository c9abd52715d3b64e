#include "core/ui/keyboard.h"

#include "core/data/settings.h"
#include "core/run/game.h"
#include "core/ui/view.h"
#include "platform/draw/canvas.h"
#include "platform/os/device.h"
#include "platform/widget/screen.h"

namespace {
/// The keys of a desktop do the same as in every other program: Escape leaves the window in front, Enter confirms it, F11 fills the screen.
/// Where no window is open, they are meant for the main screen: Escape unfolds its menu. In a layout, enter=1 and escape=1 mark the
/// buttons that these keys press. The button that closes a window needs no mark, nor does its only main button, unless that has once=1.
class Keyboard : public Owner {
 public:
  Keyboard() { listen<&Keyboard::onKey>(); }

 private:
  void onKey(const Event::KeyReleased& e) {
    if (the<Device>().isPhone()) return;  // SdkUser handles a phone's back key
    if (the<Config>().Debug)
      dispatch(Event::DeveloperKey{e.key});  // developers' tools use the function keys, also F11
    else if (e.key == functionKey(11))
      the<Screen>().getCanvas().switchFullScreen();
    if (e.key == enterKey) confirm();
    if (e.key == escapeKey) leave();
  }
  static Widget* find(Widget& in, std::string_view key) {
    if (!in.visible) return nullptr;
    if (in.getIntParam(key)) return &in;
    for (auto& child : in.children)
      if (Widget* const found = find(*child, key)) return found;
    return nullptr;
  }
  static Widget* buttonFor(std::string_view key) {
    if (BaseView* const view = the<ViewManager>().getFrontWindow()) return find(view->root(), key);
    for (BaseView* const view : the<ViewManager>().getTopViews()) {
      if (!view->getRow().onMain) continue;
      if (Widget* const found = find(view->root(), key)) return found;
    }
    return nullptr;
  }
  /// Collects the visible buttons with main=1. Of several in the same place, only the one in front counts.
  static void addMainButtons(Widget& in, std::vector<Widget*>& found) {
    if (!in.visible) return;
    if (in.getIntParam("main")) {
      std::erase_if(found, [&](auto* other) { return other->getWorldRect() == in.getWorldRect(); });
      found.push_back(&in);
    }
    for (auto& child : in.children) addMainButtons(*child, found);
  }
  /// The only main button of the window in front. Null if there are several, or if the button has once=1, since it may pay for something.
  static Widget* mainButton() {
    BaseView* const view = the<ViewManager>().getFrontWindow();
    if (!view) return nullptr;
    std::vector<Widget*> found;
    addMainButtons(view->root(), found);
    if (found.size() != 1) return nullptr;
    const bool mayPay = found[0]->getIntParam("once");
    return mayPay ? nullptr : found[0];
  }
  static void press(Widget* button) {
    if (button) (void)the<Screen>().click(*button);
  }
  void confirm() {
    constexpr double pause = 0.35;  // seconds: a second stroke that comes sooner was meant for what stood there before
    const bool isTooSoon = bool(confirmed);
    confirmed = after(pause, [] {});  // does nothing but run until the pause is over
    if (isTooSoon) return;
    Widget* const meant = buttonFor("enter");
    if (meant && meant->kind == Widget::Kind::Label) return leave();  // a label with enter=1 says that a touch anywhere closes the window
    press(meant ? meant : mainButton());
  }
  /// The popup that Escape closes. If there is none, Escape unfolds the main screen's menu, which would only hide a popup for a while.
  static BaseView* popupInSight() {
    for (BaseView* const view : the<ViewManager>().getTopViews())
      if (view->isShow() && view->getRow().isPopup()) return view;
    return nullptr;
  }
  static void leave() {
    BaseView* const view = the<ViewManager>().getFrontWindow();
    BaseView* const popup = view ? nullptr : popupInSight();
    if (popup) return popup->onBeside();
    if (Widget* const button = buttonFor("escape")) return press(button);
    if (!view) return;
    if (Widget* const cross = closeButton(view->root()); cross && cross->isShown()) return press(cross);
    if (view->getRow().style == Style::Modal)  // the only button of a message just closes it, but that of another view may buy something
      if (Widget* const only = buttonFor("enter")) return press(only);
    view->onBeside();
  }
  Timer confirmed;
};
const Service<Keyboard> keyboard{Life::Game, 91};
}  // namespace

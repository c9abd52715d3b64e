#include "core/run/game.h"
#include "core/ui/motion.h"
#include "platform/widget/screen.h"
#include "qngame/screen/NoviceGuide/NoviceController.h"
#include "qngame/shared/Hud/messages.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/tips/view/quiet.h"

namespace {
/// A finger that points at the next widget to touch. Touches pass through the finger to that widget, and are counted there.
class guide_arrow_view : public BaseView {
  struct {
    W fingerNode, roleShow;
  } ui = bound();
  ArrowTarget show;
  Timer follow = every(0.1, [this] { point(); });

 public:
  guide_arrow_view() { listen<&guide_arrow_view::onTouched, &guide_arrow_view::onViewClosed>(); }
  void updateView(const Open::guide_arrow_view& how) {
    show = how.show;
    ui.fingerNode->stopAllActions();  // a floating finger wouldn't move to the new target
    point();
    if (show.rolePosFix)
      showFigure(show.rolePosFix->first, show.rolePosFix->second);
    else
      showFinger();
  }

 private:
  void showFinger() {
    constexpr int finger = 79389;
    addEffect(ui.fingerNode, finger);
  }
  /// Shows a figure that floats up and down beside the target. It stays during later steps without a figure, until this view closes.
  void showFigure(float x, float y) {
    ui.roleShow->setPosition(x, y);
    runArrowAction(ui.fingerNode, {.x = 0, .y = 10});  // fingerNode also holds the figure
    ui.roleShow->setVisible(true);
  }
  Widget* getClickNode() const {
    Widget* target = show.hudId ? ask(Ask::getBtnNodeById{show.hudId}) : nullptr;
    if (!target && show.RhudId) target = ask(Ask::getRSystemBtn{show.RhudId});
    if (!target && show.RSkillIndex) target = ask(Ask::getSkillBtnPos{show.RSkillIndex});
    return target ? target : getGuideBindNode();
  }
  Widget* getGuideBindNode() const {
    auto* view = the<ViewManager>().getOpenedUI(show.viewName);
    if (!view) return nullptr;
    if (!show.widgetName.empty())
      if (auto* named = view->root().find(show.widgetName)) return named;
    return show.widgetFunc ? show.widgetFunc(*view) : nullptr;
  }
  /// Follows the widget, which may move, or be hidden for a while. The finger stands at a corner, so that the button's text can be read.
  void point() {
    const Widget* target = getClickNode();
    const Rect at = target ? target->getWorldRect() : Rect();
    const Widget* front = target ? the<Screen>().widgetAt(at.x + at.width / 2, at.y + at.height / 2) : nullptr;
    ui.fingerNode->setVisible(front && front->isWithin(*target));
    if (target && !ui.fingerNode->isActing()) ui.fingerNode->setPosition(at.x + at.width * 0.75f, at.y + at.height * 0.8f);
  }
  void onTouched(const Event::ClickWidget& e) {
    const Widget* target = getClickNode();
    if (target && e.widget->isWithin(*target)) the<NoviceController>().onGuideNodeClicked();
  }
  void onViewClosed(const Event::UICloseEnd& e) {
    if (e.name == show.viewName) the<NoviceController>().closeArrow();
  }
};
const View<guide_arrow_view> view{{.order = UI_ORDER_TIP + 1, .style = Style::None, .allwayAlive = true, .isSilent = silent}};
}  // namespace

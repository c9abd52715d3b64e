#include "core/ui/view.h"
#include "qngame/screen/Hud/view/namedIcon.h"
#include "qngame/shared/Hud/HudController.h"

namespace {
/// Small icons over the chat area for everything that waits for the player, and whether a wanted boss is near.
class HudChatTipView : public BaseView {
  struct {
    RowList<NamedIcon, HudIcon> icons;
    W wanted;
  } ui = bound();

 public:
  HudChatTipView() {
    listen<&HudChatTipView::onHud>();
    ui.icons.onDraw([](NamedIcon& icon, HudIcon tip) {
      icon.show(HudController::nameOf(tip));
      icon.icon->flash(HudController::isUrgent(tip));
    });
    ui.icons.onClick([](HudIcon tip) { the<HudController>().OnTipIconClicked(tip); });
  }
  void updateView() {
    ui.icons.show(the<HudController>().tipIcons());
    ui.wanted->setVisible(the<HudController>().battle().wantedNear);
  }

 private:
  void onHud(const Event::HudChange&) { updateView(); }
};
const View<HudChatTipView> view{{.order = UI_ORDER_MAIN, .style = Style::None, .onMain = true}};
}  // namespace

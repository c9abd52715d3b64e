#include "core/ui/view.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/leaving.h"

namespace {
/// The way out of events and dungeons.
class HudLeaveView : public BaseView {
  struct {
    W btnLeave;
  } ui = bound();

 public:
  HudLeaveView() {
    listen<&HudLeaveView::onMap>();
    onClick<&HudLeaveView::leave>(ui.btnLeave);
  }
  void updateView() { ui.btnLeave->setVisible(isActivityMap(the<MainPlayData>().mapId)); }

 private:
  void onMap(const Event::MapChange&) { updateView(); }
  void leave() {
    the<TipController>().showConfirm({.text = "是否退出当前场景？", .onFirst = [] { send<c2s::leave_map>(); }});
  }
};
const View<HudLeaveView> view{{.order = UI_ORDER_MAIN, .style = Style::None, .onMain = true}};
}  // namespace

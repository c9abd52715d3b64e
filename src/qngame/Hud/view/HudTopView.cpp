/*
 * Shows the open offers, the name of the map and the server time along the top. HudChange and
 * MapChange rebuild the whole view, and a timer redraws the offers and the clock every second. The
 * list comes from HudController, while red dots come from the window behind each offer. Buttons
 * answers getRSystemBtn by looking up the opened view.
 */
#include "core/data/gamedata.h"
#include "core/data/time.h"
#include "core/ui/view.h"
#include "qngame/Hud/HudController.h"
#include "qngame/Hud/messages.h"
#include "qngame/Hud/view/namedIcon.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/shared/world/WorldData.h"

namespace {
/// Offers and events of the moment, where the player is, and the server's time.
class HudTopView : public BaseView {
  struct {
    RowList<NamedIcon, HudButton> offers;
    W mapName, time;
  } ui = bound();
  Timer clock = every(1, [this] { tick(); });

 public:
  HudTopView() {
    listen<&HudTopView::onHud, &HudTopView::onMap>();
    ui.offers.onDraw([](NamedIcon& offer, HudButton button) {
      offer.self->setIntParam("button", button);
      offer.show(HudController::nameOf(button));
      // An offer flashes until it has been clicked once, as the click handler marks it seen.
      offer.icon->flash(the<HudController>().isNew(button));
      const auto* window = windowOf(button);
      offer.self->redDot = window && isCalling(*window);
    });
    ui.offers.onClick([](HudButton button) {
      the<HudController>().setSeen(button);
      TransportUtil::split_event_by_str(text("@use,3,%s", HudController::systemOf(button)));
    });
  }
  // Gives nothing while the view is hidden, so a caller does not get the widget of an unseen row.
  Widget* buttonOf(HudButton button) { return isShow() ? ui.offers.rowOf(button) : nullptr; }
  void updateView() {
    auto buttons = the<HudController>().buttons();
    // An offer with no window of its own system is dropped from this copy; the controller's state
    // keeps it.
    std::erase_if(buttons, [](HudButton b) { return !windowOf(b); });
    ui.offers.show(buttons);
    const auto map = getScene(the<MainPlayData>().mapId);
    ui.mapName->setText(map ? std::string(map->name) : "");
    showTime();
  }

 private:
  // Takes the first view bound to exactly this one system. Views that list several systems are
  // passed over, since they do not belong to one offer.
  static const ViewRow* windowOf(HudButton button) {
    const int system = HudController::systemOf(button);
    for (auto& [name, row] : the<ViewManager>().all())
      if (row->sys_id.size() == 1 && row->sys_id[0] == system) return row;
    return nullptr;
  }
  void showTime() {
    // With an fps of 0 the time stands alone, without a frame count.
    const i64 fps = the<HudController>().battle().fps;
    const std::string now = Time::getTimeStamp3(the<GameData>().getCurServerTime());
    ui.time->setText(fps ? text("%s　%s帧", now, fps) : now);
  }
  void tick() {
    // The red dots are computed while drawing and no event here reports their change, so the rows
    // are redrawn each second.
    ui.offers.redraw();
    showTime();
  }
  void onHud(const Event::HudChange&) { updateView(); }
  void onMap(const Event::MapChange&) { updateView(); }
};
const View<HudTopView> view{{.order = UI_ORDER_MAIN, .style = Style::None, .onMain = true}};

struct Buttons {
  Buttons() { replies<&Buttons::getRSystemBtn>(this); }
  Widget* getRSystemBtn(const Ask::getRSystemBtn& q) {
    // The cast relies on the name "HudTopView" belonging to this class; when the view is not open,
    // the answer is nullptr.
    auto* top = static_cast<HudTopView*>(the<ViewManager>().getOpenedUI("HudTopView"));
    return top ? top->buttonOf(HudButton(q.button)) : nullptr;
  }
};
const Service<Buttons> buttons{Life::Game, 210};
}  // namespace

#include "core/data/gamedata.h"
#include "core/data/time.h"
#include "core/ui/view.h"
#include "qngame/Hud/HudController.h"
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
  Timer clock = every(1, [this] { showTime(); });

 public:
  HudTopView() {
    listen<&HudTopView::onHud, &HudTopView::onMap>();
    ui.offers.onDraw([](NamedIcon& offer, HudButton button) {
      offer.show(HudController::nameOf(button));
      offer.self->flash(the<HudController>().isNew(button));
    });
    ui.offers.onClick([](HudButton button) {
      the<HudController>().setSeen(button);
      TransportUtil::split_event_by_str(text("@use,3,%s", HudController::systemOf(button)));
    });
  }
  void updateView() {
    auto buttons = the<HudController>().buttons();
    std::erase_if(buttons, [](HudButton b) { return !hasWindow(HudController::systemOf(b)); });
    ui.offers.show(buttons);
    const auto map = getScene(the<MainPlayData>().mapId);
    ui.mapName->setText(map ? std::string(map->name) : "");
    showTime();
  }

 private:
  static bool hasWindow(int system) {
    return std::ranges::any_of(the<ViewManager>().all(), [&](auto& view) { return view.second->sys_id == SysId{system}; });
  }
  void showTime() { ui.time->setText(Time::getTimeStamp3(the<GameData>().getCurServerTime())); }
  void onHud(const Event::HudChange&) { updateView(); }
  void onMap(const Event::MapChange&) { updateView(); }
};
const View<HudTopView> view{{.order = UI_ORDER_MAIN, .style = Style::None, .onMain = true}};
}  // namespace

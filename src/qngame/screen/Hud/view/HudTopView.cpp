#include "core/data/gamedata.h"
#include "core/data/settings.h"
#include "core/data/time.h"
#include "core/ui/view.h"
#include "qngame/screen/Hud/view/firstCalls.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/Hud/messages.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/growth/StripDots.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/shared/world/WorldData.h"

namespace {
/// The buttons of current offers and events, the name of the player's map, and the server's time. A feature adds its button by a HudOffer.
/// The buttons stand in the order of their numbers.
class HudTopView : public BaseView {
  struct {
    RowList<NamedIcon, HudButton> offers;
    W map, mapName, time;
  } ui = bound();
  struct ClockText {
    i64 minute = -1, fps = 0;
    bool operator==(const ClockText&) const = default;
  } shown;
  FirstCalls firstCalls;
  std::vector<FirstCalls::Call> lit;  // only used within tick(), and kept so that nothing is allocated each second
  Timer clock = every(1, [this] { tick(); });

 public:
  HudTopView() {
    for (auto* offer : HudOffer::inOrder()) protect("main screen", [&] { checkWindow(*offer); });
    listen<&HudTopView::onHud, &HudTopView::onMap>();
    ui.map->clicked = [] { the<ViewManager>().open("mapBaseView"); };
    ui.offers.onDraw([this](NamedIcon& offer, HudButton button) {
      offer.self->setIntParam("button", button);
      offer.show(HudController::nameOf(button));
      offer.icon->flash(the<HudController>().isNew(button));
      offer.self->redDot = isLit(button);
      offer.self->dotLook = DotLook{.isPale = !firstCalls.isBright(button)};
    });
    ui.offers.onScroll([this] { showArrowDots(ui.offers, isLit); });
    ui.offers.onClick([](HudButton button) {
      the<HudController>().setSeen(button);
      TransportUtil::go(HudController::systemOf(button));
    });
  }
  /// Returns the button, and scrolls the row until it can be seen.
  Widget* bringIntoSight(HudButton button) {
    if (!isShow()) return nullptr;
    ui.offers.scrollInto(ui.offers.indexOf(button));
    return ui.offers.rowOf(button);
  }
  /// Returns the button or, if it is out of sight, the arrow that leads to it.
  Widget* buttonOrArrow(HudButton button) {
    if (!isShow() || !std::ranges::count(ui.offers.data(), button)) return nullptr;
    if (Widget* const inSight = ui.offers.rowOf(button)) return inSight;
    const bool isFurtherLeft = std::ranges::all_of(ui.offers.cells(), [&](auto& shown) { return button < shown->getIntParam("button"); });
    return ui.offers->findMark(isFurtherLeft ? "readyBefore" : "readyAfter");
  }
  void updateView() {
    auto buttons = the<HudController>().buttons();
    std::erase_if(buttons, [](HudButton button) { return !windowOf(button); });
    ui.offers.show(buttons);
    showArrowDots(ui.offers, isLit);
    for (auto* arrow : {"readyBefore", "readyAfter"})  // pale, as the bright dots belong to the first buttons, which are mostly in sight
      if (auto* mark = ui.offers->findMark(arrow)) mark->dotLook = DotLook{.isPale = true};
    const auto map = getScene(the<MainPlayData>().mapId);
    ui.mapName->setText(map ? std::string(map->name) : "");
    showTime();
  }

 private:
  static const ViewRow* windowOf(HudButton button) {
    const int system = HudController::systemOf(button);
    for (auto& [name, row] : the<ViewManager>().all())
      if (row->sys_id.size() == 1 && row->sys_id[0] == system) return row;
    return nullptr;
  }
  /// Reports an offer that has no window. Its button would be missing, and nobody would know why.
  static void checkWindow(const HudOffer& offer) {
    if (!windowOf(offer.button))
      throw Error(text("the button %s opens system %s, but no window has that sys_id", offer.name, offer.system));
  }
  /// Whether the button shows a badge.
  static bool isLit(HudButton button) {
    const auto* window = windowOf(button);
    return window && hasLitBadge(*window);
  }
  void showTime() {
    const double time = the<GameData>().getCurServerTime();
    const ClockText now{i64(time) / 60, the<HudController>().battle().fps};
    if (now == shown) return;
    shown = now;
    const std::string hourAndMinute = Time::getTimeStamp3(time);
    ui.time->setText(hourAndMinute + (the<Config>().Debug ? text("　%s帧", now.fps) : ""));
  }
  void tick() {
    lit.clear();
    for (auto button : ui.offers.data())
      if (isLit(button)) lit.push_back({button, windowOf(button)});
    firstCalls.choose(lit);
    ui.offers.redraw();
    showArrowDots(ui.offers, isLit);
    showTime();
  }
  void onHud(const Event::HudChange&) { updateView(); }
  void onMap(const Event::MapChange&) { updateView(); }
};
const View<HudTopView> view{{.order = UI_ORDER_MAIN, .style = Style::None, .onMain = true}};

struct Buttons {
  Buttons() { replies<&Buttons::getRSystemBtn, &Buttons::getFlightGoal>(this); }
  Widget* getRSystemBtn(const Ask::getRSystemBtn& q) {
    auto* top = openView<HudTopView>();
    return top ? top->bringIntoSight(HudButton(q.button)) : nullptr;
  }
  Widget* getFlightGoal(const Ask::getFlightGoal& q) {
    auto* top = openView<HudTopView>();
    return top ? top->buttonOrArrow(HudButton(q.button)) : nullptr;
  }
};
const Service<Buttons> buttons{Life::Game, 210};
}  // namespace

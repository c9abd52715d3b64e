#include "core/data/config.h"
#include "qngame/screen/Hud/view/namedIcon.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/Hud/messages.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/world/Scene/orders.h"

namespace {
constexpr i64 redBehindTheButton = 4;  // the badge of the folded menu: lit while a window in it has something to do

struct SystemOpenData {
  i64 id;
  std::string_view name;
  i64 req_level;
};

/// The menu, with a button for each system's window, in the order in which players reach the systems.
class HudMenuView : public BaseView {
  struct {
    W menu, btnFold;
    RowList<NamedIcon, const ViewRow*> systems;
  } ui = bound();
  i64 map = the<MainPlayData>().mapId;
  int unused = 0;  // seconds since the last touch while it is unfolded
  Timer clock = every(1, [this] { tick(); });

 public:
  HudMenuView() {
    listen<&HudMenuView::onHud, &HudMenuView::onPlayer, &HudMenuView::onMap, &HudMenuView::onLead>();
    onClick<&HudMenuView::fold>(ui.btnFold);
    ui.systems.onDraw([](NamedIcon& b, const ViewRow* row) { draw(b, *row); });
    ui.systems.onClick([this](const ViewRow* row) {
      unused = 0;  // the touch counts even if the system is closed, and no window opens
      the<ViewManager>().open(row->name);
    });
    ui.systems.onScroll([this] { unused = 0; });
    the<RedDotManager>().showRedDot(redBehindTheButton, ui.btnFold);
  }
  void updateView() {
    showSystems();
    showFold();
  }
  Widget* buttonOf(i64 system) {
    const auto& rows = ui.systems.data();
    const auto row = std::ranges::find(rows, system, [](auto* r) { return r->sys_id[0]; });
    if (row == rows.end() || !isShow()) return nullptr;
    if (!ui.menu->visible) return ui.btnFold.widget;
    const i64 place = row - rows.begin();
    ui.systems.scrollInto(size_t(place));
    return ui.systems.rowOf(nth(rows, place + 1));
  }

 private:
  void showSystems() {
    std::vector<const ViewRow*> rows;
    for (auto& [name, row] : the<ViewManager>().all())
      if (row->sys_id.size() == 1 && HudController::isOffered(row->sys_id[0])) rows.push_back(row);
    std::ranges::stable_sort(rows, {}, levelOf);
    ui.systems.show(rows);
    fit();
  }
  /// Makes the menu as high as its rows; its lower edge stays in place.
  void fit() {
    constexpr float margin = 8;
    const float bottom = ui.menu->y + ui.menu->height;
    ui.systems->height = std::min<float>(root().height - 2 * margin, ui.systems->scrolling->content);
    ui.menu->height = ui.systems->height + 2 * margin;
    ui.menu->y = bottom - ui.menu->height;
  }
  static Found<SystemOpenData> systemOf(const ViewRow& row) { return table<SystemOpenData>().find(row.sys_id[0]); }
  static i64 levelOf(const ViewRow* row) {
    const auto system = systemOf(*row);
    return system ? system->req_level : 0;
  }
  static void draw(NamedIcon& b, const ViewRow& row) {
    const auto system = systemOf(row);
    b.show(system ? system->name : row.tabs ? row.tabs->title : row.name);
    b.self->grey = !TransportUtil::is_open_sys(row.sys_id);
    b.self->redDot = isCalling(row);
  }
  /// Folds the menu when nobody uses it, since offers wait while it is unfolded.
  void tick() {
    constexpr int patience = 20;
    if (!ui.menu->visible) return;
    ui.systems.redraw();
    unused = the<ViewManager>().getFrontWindow() ? 0 : unused + 1;
    if (unused >= patience) fold();
  }
  /// Shows the list from its top, or scrolls down to the first button with a badge.
  void unfold() {
    unused = 0;
    showSystems();
    ui.systems->scrollTo(0);
    const auto& rows = ui.systems.data();
    if (const auto first = std::ranges::find_if(rows, [](auto* row) { return isCalling(*row); }); first != rows.end())
      ui.systems.scrollInto(size_t(first - rows.begin()));
  }
  void showFold() {
    const bool wasFolded = !ui.menu->visible;
    ui.menu->setVisible(the<HudController>().getOpenState());
    if (ui.menu->visible) {
      if (wasFolded)
        unfold();
      else
        showSystems();
    }
    ui.btnFold->setText(ui.menu->visible ? "收起" : "菜单");
  }
  /// Folds or unfolds the menu. A window that covers the menu is closed first.
  void fold() {
    auto& views = the<ViewManager>();
    if (!ui.menu->visible && views.isReading(ui.menu->getWorldRect())) views.getFrontWindow()->close();
    the<HudController>().OpenMenu();
  }
  void onHud(const Event::HudChange&) { showFold(); }
  /// Folds the menu when the player goes to another map, as it hides the skills that the player needs there. Auto-battle may also leap
  /// about on the same map, which doesn't count.
  void onMap(const Event::MapChange& e) {
    const bool isOther = std::exchange(map, e.mapId) != e.mapId;
    if (isOther && the<HudController>().getOpenState()) fold();
  }
  void onLead(const Event::PlayerLeads&) {
    if (the<HudController>().getOpenState()) the<HudController>().OpenMenu();
  }
  void onPlayer(const Event::PlayerDataUpdate& e) {
    if (isLevel(e.key) || e.key == ROLEATTRIB_TURNPOST_LEVEL) ui.systems.redraw();
  }
};
const View<HudMenuView> view{{.order = UI_ORDER_MAIN, .style = Style::None, .onMain = true}};

struct Buttons {
  Buttons() { replies<&Buttons::getBtnNodeById>(this); }
  Widget* getBtnNodeById(const Ask::getBtnNodeById& q) {
    auto* menu = openView<HudMenuView>();
    return menu ? menu->buttonOf(q.system) : nullptr;
  }
};
const Service<Buttons> buttons{Life::Game, 210};
}  // namespace

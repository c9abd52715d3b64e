#include "core/data/config.h"
#include "qngame/screen/Hud/view/firstCalls.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/Hud/messages.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/world/Scene/orders.h"

namespace {
constexpr i64 badgeOfMenu = 2;        // above the badges of all windows in the menu
constexpr i64 badgeOfFoldedMenu = 4;  // lit while a window in the folded menu has something to do

struct SystemOpenData {
  i64 id;
  std::string_view name;
  i64 req_level;
};

/// The menu. Each window whose sys_id is a single system has a button here, except for offers whose condition isn't met. Offers come behind
/// the other open systems, as they have buttons along the top of the screen, too. Closed systems come last. Otherwise the buttons stand in
/// the order of the levels that open the systems.
class HudMenuView : public BaseView {
  struct {
    W menu, btnFold;
    RowList<NamedIcon, const ViewRow*> systems;
  } ui = bound();
  i64 map = the<MainPlayData>().mapId;
  int secondsUnused = 0;  // since somebody last touched the unfolded menu
  SeenBadges seen;        // in the unfolded menu
  List litInMenu;         // only used within tick(), and kept so that nothing is allocated each second
  Timer clock = every(1, [this] { tick(); });

 public:
  HudMenuView() {
    listen<&HudMenuView::onHud, &HudMenuView::onPlayer, &HudMenuView::onMap, &HudMenuView::onLead>();
    onClick<&HudMenuView::toggle>(ui.btnFold);
    ui.systems.onDraw([](NamedIcon& b, const ViewRow* row) { draw(b, *row); });
    ui.systems.onClick([this](const ViewRow* row) {
      secondsUnused = 0;  // the touch counts even if the system is closed, and no window opens
      the<ViewManager>().open(row->name);
    });
    ui.systems.onScroll([this] { secondsUnused = 0; });
    the<RedDotManager>().showRedDot(badgeOfFoldedMenu, ui.btnFold);
  }
  void updateView() {
    showSystems();
    showMenu();
  }
  /// Returns the system's button, and scrolls the menu until it can be seen. If the menu is folded, returns the button that unfolds it.
  Widget* bringIntoSight(i64 system) {
    const auto& rows = ui.systems.data();
    const auto row = std::ranges::find(rows, system, [](auto* r) { return r->sys_id[0]; });
    if (row == rows.end() || !isShow()) return nullptr;
    if (!ui.menu->visible) return ui.btnFold.widget;
    ui.systems.scrollInto(size_t(row - rows.begin()));
    return ui.systems.rowOf(*row);
  }

 private:
  void showSystems() {
    std::vector<const ViewRow*> rows;
    for (auto& [name, row] : the<ViewManager>().all()) {
      const bool isOfWholeSystem = row->sys_id.size() == 1;  // others belong to a part of a system, such as {5, 2}, or to none
      if (isOfWholeSystem && HudController::isOffered(row->sys_id[0])) rows.push_back(row);
    }
    std::ranges::stable_sort(
        rows, {}, [](auto* row) { return std::tuple(!isOpen(*row), HudController::hasOffer(int(row->sys_id[0])), levelOf(row)); });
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
  static bool isOpen(const ViewRow& row) { return bool(TransportUtil::is_open_sys(row.sys_id)); }
  static i64 levelOf(const ViewRow* row) {
    const auto system = systemOf(*row);
    return system ? system->req_level : 0;
  }
  static std::string_view nameOf(const ViewRow& row) {
    if (const auto system = systemOf(row)) return system->name;
    return row.tabs ? row.tabs->title : row.name;
  }
  static void draw(NamedIcon& b, const ViewRow& row) {
    b.show(nameOf(row));
    b.self->grey = !isOpen(row);
    b.self->redDot = hasLitBadge(row);
  }
  /// Folds the menu when nobody uses it, since offers wait while it is unfolded. The badge of the button that unfolds it is nearly always
  /// lit, so it is pale unless there is something new.
  void tick() {
    constexpr int patience = 20;  // seconds
    the<RedDotManager>().collectLit(litInMenu, [](i64 badge) { return badge == badgeOfMenu; });
    const bool isPale = !seen.hasNew(litInMenu, ui.menu->visible);
    if (ui.btnFold->dotLook->isPale != isPale) {
      DotLook dot = *ui.btnFold->dotLook;
      dot.isPale = isPale;
      ui.btnFold->dotLook = dot;
    }
    if (!ui.menu->visible) return;
    ui.systems.redraw();  // systems may have opened, and badges changed
    secondsUnused = the<ViewManager>().getFrontWindow() ? 0 : secondsUnused + 1;
    if (secondsUnused >= patience) toggle();
  }
  /// Shows the list from its top, or scrolls down to the first button with a badge.
  void showUnfolded() {
    secondsUnused = 0;
    showSystems();
    ui.systems->scrollTo(0);
    const auto& rows = ui.systems.data();
    const auto lit = std::ranges::find_if(rows, [](auto* row) { return hasLitBadge(*row); });
    if (lit != rows.end()) ui.systems.scrollInto(size_t(lit - rows.begin()));
  }
  /// Shows the menu as HudController says: folded or unfolded.
  void showMenu() {
    const bool wasFolded = !ui.menu->visible;
    ui.menu->setVisible(the<HudController>().getOpenState());
    if (ui.menu->visible) {
      if (wasFolded)
        showUnfolded();
      else
        showSystems();
    }
    ui.btnFold->setText(ui.menu->visible ? "收起" : "菜单");
  }
  /// Folds or unfolds the menu. Before it unfolds, a window that would cover it is closed.
  void toggle() {
    auto& views = the<ViewManager>();
    if (!ui.menu->visible && views.isWindowOpen(ui.menu->getWorldRect())) views.getFrontWindow()->close();
    the<HudController>().OpenMenu();  // unfolds it, or folds it if it is open
  }
  void onHud(const Event::HudChange&) { showMenu(); }
  /// Folds the menu when the player goes to another map, as it hides the skills that the player needs there. Auto-battle may also leap
  /// about on the same map, which doesn't count.
  void onMap(const Event::MapChange& e) {
    const bool isOther = e.mapId != map;
    map = e.mapId;
    if (isOther && the<HudController>().getOpenState()) toggle();
  }
  /// Folds the menu when the player sends the character somewhere, as by a touch on the map.
  void onLead(const Event::PlayerLeads&) {
    if (the<HudController>().getOpenState()) the<HudController>().OpenMenu();  // folds it
  }
  void onPlayer(const Event::PlayerDataUpdate& e) {
    if (isLevel(e.key) || e.key == ROLEATTRIB_TURNPOST_LEVEL) ui.systems.redraw();
  }
};
const View<HudMenuView> view{{.order = UI_ORDER_MAIN, .style = Style::None, .onMain = true}};

struct Buttons {
  Buttons() { replies<&Buttons::getBtnNodeById>(this); }
  /// Returns the system's button or, while the menu is folded, the button that unfolds it.
  Widget* getBtnNodeById(const Ask::getBtnNodeById& q) {
    auto* menu = openView<HudMenuView>();
    return menu ? menu->bringIntoSight(q.system) : nullptr;
  }
};
const Service<Buttons> buttons{Life::Game, 210};
}  // namespace

/*
 * Builds a window of tabs from a row of data. TabWindow enters itself in the registry with
 * functions that make and fill a TabView; updateView() lists the tabs whose system is open and
 * selects one, and select() swaps the page. jump() follows a path through the tabs into the page.
 */
#include "core/tabs.h"

#include "core/gates.h"

static const Service<Gates> gates{Life::Game, 20};

// In the order of Frame, whose value is the index.
static const char* const layouts[] = {"ui/pageHeroWinWithClose.ui", "ui/baseBigWin.ui", "ui/PageChildView.ui"};

TabWindow::TabWindow(std::string_view name, Frame frame, std::string_view title, unsigned marks, std::vector<Tab> tabs)
    : title(title), marks(marks), pages(std::move(tabs)) {
  this->name = name;
  layout = layouts[int(frame)];
  make = [] { return std::unique_ptr<BaseView>(new TabView); };
  fill = [](BaseView& v, const void*) { static_cast<TabView&>(v).updateView(); };
  this->tabs = this;
  // The list of rows keeps this object's address, so it must not move.
  next = std::exchange(ViewRegistry::first, this);
}

void TabView::updateView() {
  const auto& gates = the<Gates>();
  std::vector<const Tab*> shown;
  for (auto& t : getRow().tabs->pages)
    if (t.sys_id.empty() || !ask(Ask::isSystemClosed{t.sys_id})) shown.push_back(&t);
  ui.fengye.onDraw([this](TabButton& b, const Tab* t) { b.lab->setText(std::string(t->title)), b.select->setVisible(t == current); });
  ui.fengye.onClick([this](const Tab* t) { select(size_t(std::ranges::find(ui.fengye.data(), t) - ui.fengye.data().begin())); });
  ui.fengye.show(shown);
  const auto red = std::ranges::find_if(shown, [&](auto* t) { return std::ranges::find(gates.lit, t->red_dot) != gates.lit.end(); });
  // With RedSelect the first shown tab with a lit red dot wins; otherwise, or if none is lit, the
  // first one shown.
  if (!shown.empty()) select(getRow().tabs->marks & RedSelect && red != shown.end() ? size_t(red - shown.begin()) : 0);
}
void TabView::select(size_t index) {
  const Tab* wanted = ui.fengye.data().at(index);
  if (current && current->view != wanted->view) the<ViewManager>().hide(current->view);
  current = wanted;
  the<ViewManager>().open(wanted->view, this);
  ui.fengye.redraw();
}
void TabView::jump(std::span<const i64> path) {
  // Steps count from 1: {2, 3} selects the tab shown at index 1 and hands {3} to its page.
  if (path.empty() || path[0] < 1 || path[0] > i64(ui.fengye.data().size())) return;
  select(size_t(path[0] - 1));
  if (auto* page = the<ViewManager>().getOpenedUI(current->view)) page->jump(path.subspan(1));
}

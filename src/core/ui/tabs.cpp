#include "core/ui/tabs.h"

#include "core/run/gates.h"
#include "core/ui/reddot.h"

static constexpr std::string_view layouts[] = {"ui/baseBigWin.ui", "ui/pageMenu.ui", "ui/PageChildView.ui"};

TabWindow::TabWindow(ViewRow row, Frame frame, std::string_view title, std::vector<Tab> tabs, Make* make)
    : ViewRow(row), title(title), pages(std::move(tabs)) {
  if (layout.empty()) layout = layouts[int(frame)];
  this->make = make ? make : madeOf<TabView>;
  fill = [](BaseView& v, const void*) { static_cast<TabView&>(v).updateView(); };
  this->tabs = this;
  next = std::exchange(ViewRegistry::first, this);
}

namespace {
/// What is left of a path while windows and pages open along it.
struct Goal {
  std::span<const i64> rest;
};
const Service<Goal> goal{Life::Game, 9};
}  // namespace
BaseView* openAt(std::string_view window, std::span<const i64> path) {
  the<Goal>().rest = path;
  BaseView* view = the<ViewManager>().open(window);
  the<Goal>().rest = {};
  if (view) view->jump(path);
  return view;
}

static bool isBuilt(const Tab& tab) {
  const ViewRow* page = the<ViewManager>().rowOf(tab.view);
  return page && (!page->tabs || page->tabs->hasPages());
}
bool TabWindow::hasPages() const { return std::ranges::any_of(pages, isBuilt); }

void TabView::updateView() {
  List open;
  for (i64 i = 1; i <= i64(pages.size()); ++i)
    if (const auto& gate = pageOf(i).sys_id; isBuilt(pageOf(i)) && (gate.empty() || !ask(Ask::isSystemClosed{gate}))) open.push_back(i);
  ui.fengye.onDraw([this](TabButton& b, i64 index) {
    b.lab->setText(titleOf(index));
    b.select->setVisible(index == current);
    the<RedDotManager>().showRedDot(redDotOf(index), b.self);
  });
  ui.fengye.onClick([this](i64 index) { selectPage(index); });
  ui.fengye.show(open);
  root().text = std::string(getRow().tabs->title);
  std::erase_if(open, [this](i64 i) { return pageOf(i).secondCheck && !pageOf(i).secondCheck().empty(); });
  const auto path = std::exchange(the<Goal>().rest, {});
  if (!path.empty() && std::ranges::find(open, path[0]) != open.end()) {
    the<Goal>().rest = path.subspan(1);
    return selectPage(path[0]);
  }
  if (const i64 first = getFirstPage()) return selectPage(first);
  const auto lit = std::ranges::find_if(open, [this](i64 i) { return the<RedDotManager>().isRedById(redDotOf(i)); });
  if (!open.empty()) selectPage(lit != open.end() ? *lit : open.front());
}

void TabView::selectPage(i64 index) {
  if (index < 1 || index > i64(pages.size()) || index == current) return;
  const Tab& tab = pageOf(index);
  if (!isBuilt(tab)) return ask(Ask::showTip{"暂未开放"});
  if (!tab.sys_id.empty() && ask(Ask::isSystemClosed{tab.sys_id, true})) return;
  if (const auto why = tab.secondCheck ? tab.secondCheck() : ""; !why.empty()) return ask(Ask::showTip{why});
  if (current && pageOf(current).view != tab.view) the<ViewManager>().hide(pageOf(current).view);
  current = index;
  ui.fengye.redraw();
  if (!tab.caption.empty()) getWindow().root().text = std::string(tab.caption);
  if (auto* page = the<ViewManager>().open(tab.view, this)) {
    page->changPageIndex(index);
    onChangePage(index, *page);
  }
}
void TabView::jump(std::span<const i64> path) {
  if (path.empty()) return;
  selectPage(path[0]);
  if (current != path[0]) return;
  if (auto* page = the<ViewManager>().getOpenedUI(pageOf(current).view)) page->jump(path.subspan(1));
}

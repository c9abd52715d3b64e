/*
 * Turns the open acts that holds() accepts into tabs, identified by their badges. Selecting a tab
 * hands its badge to the page's showAct(), while jumps bring an act's id, which tabOf()
 * translates. Facts changes rebuild the tabs only if the row of badges differs.
 */
#include "qngame/events/ActManager/ActWindow.h"

#include "qngame/events/ActManager/ActPage.h"

ActWindow::ActWindow(std::string_view list) : TabView(list) { listen<&ActWindow::onChange>(); }
std::vector<Tab> ActWindow::getTabs() const {
  std::vector<Tab> tabs;
  for (auto& act : the<ActManagerController>().getActs())
    if (act.open && holds(act)) tabs.push_back({.title = act.title, .view = act.view, .red_dot = act.badge, .tag = act.tag});
  return tabs;
}
i64 ActWindow::tabOf(i64 id) const {
  const auto& acts = the<ActManagerController>().getActs();
  // Closed acts are searched too, so that the id of one can still lead to an open act with its
  // view.
  const auto named = std::ranges::find_if(acts, [&](auto& act) { return act.id == id && holds(act); });
  const auto tabs = getTabs();
  if (named == acts.end()) return 0;
  auto at = std::ranges::find(tabs, named->badge, &Tab::red_dot);
  if (at == tabs.end()) at = std::ranges::find(tabs, named->view, &Tab::view);  // the page with the same view that is open today
  // Tabs count from 1, so the third, at offset 2, gives 3, and 0 means none.
  return at == tabs.end() ? 0 : at - tabs.begin() + 1;
}
void ActWindow::jump(std::span<const i64> path) {
  if (!path.empty() && !tabOf(path[0])) return refuse("活动未开启");
  TabView::jump(path);
}
void ActWindow::onChangePage(i64 index, BaseView& page) {
  if (auto* shows = dynamic_cast<ActPageBase*>(&page)) shows->showAct(pageOf(index).red_dot);  // acts are told apart by their badges
}
void ActWindow::onChange(const Event::FactsChange&) {
  const auto now = getTabs();
  const bool areSameActs = std::ranges::equal(now, getShownTabs(), {}, &Tab::red_dot, &Tab::red_dot);  // each act has a badge of its own
  if (areSameActs) return;
  if (now.empty()) return close();
  showTabs();
  // Read after showTabs(), when the index refers to the new tabs.
  const bool hasShownActEnded = !getPageIndex();
  if (hasShownActEnded) selectPage(1);
}

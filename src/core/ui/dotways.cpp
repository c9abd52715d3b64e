#include "core/ui/reddot.h"
#include "core/ui/tabs.h"

namespace {
using Way = RedDotManager::Way;

std::span<const Tab> tabsOf(const ViewRow& view) {
  if (!view.tabs) return {};
  return view.tabs->pages;
}
/// Adds the ways that lead over a view: to its own badge, and to those of its tabs and of their pages. way: how the player gets to the
/// view.
void addWays(const ViewRow& view, const std::map<std::string_view, const TabWindow*>& pages, Way way) {
  way.gates.push_back({view.sys_id});
  the<RedDotManager>().addWay(view.red_dot, way);
  i64 place = 0;
  for (auto& tab : tabsOf(view)) {
    Way further = way;
    further.gates.push_back({systemOf(*view.tabs, tab, ++place)});
    if (tab.secondCheck) further.refusals.push_back(tab.secondCheck);
    the<RedDotManager>().addWay(tab.red_dot, further);
    if (const auto* inner = pages.at(tab.view)) addWays(*inner, pages, further);
  }
}
constexpr int beforeControllers = -90;
/// Notes which windows and tabs lead to which badge, the small dot that says where something can be done. A badge stays dark while the
/// player can't get to it.
const LoadingStep ways{beforeControllers, "ways to badges", [] {
                         // The views that are pages of a window, by name; null for a page without tabs of its own.
                         std::map<std::string_view, const TabWindow*> pages;
                         for (auto* view = ViewRegistry::first; view; view = view->next)
                           for (auto& tab : tabsOf(*view)) pages[tab.view] = nullptr;
                         for (auto* view = ViewRegistry::first; view; view = view->next)
                           if (view->tabs && pages.contains(view->name)) pages[view->name] = view->tabs;
                         const Way fromMainScreen;  // without a gate before the view's own
                         for (auto* view = ViewRegistry::first; view; view = view->next) {
                           const bool isWholeSystem = view->sys_id.size() == 1;  // such a page also opens without its window
                           if (!pages.contains(view->name) || isWholeSystem) addWays(*view, pages, fromMainScreen);
                         }
                       }};
}  // namespace

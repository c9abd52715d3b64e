#include "core/ui/reddot.h"
#include "core/ui/tabs.h"

namespace {
using Way = RedDotManager::Way;

void enter(const ViewRow& view, const std::map<std::string_view, const TabWindow*>& pages, Way way) {
  way.gates.push_back({view.sys_id});
  the<RedDotManager>().addWay(view.red_dot, way);
  for (auto& tab : view.tabs ? view.tabs->pages : std::vector<Tab>()) {
    Way further = way;
    further.gates.push_back({tab.sys_id});
    if (tab.secondCheck) further.refusals.push_back(tab.secondCheck);
    the<RedDotManager>().addWay(tab.red_dot, further);
    if (const auto* inner = pages.at(tab.view)) enter(*inner, pages, further);
  }
}
/// Notes which windows and tabs lead to which badge, the small dot that says where something can be done. A badge stays dark while the
/// player can't get to it.
const LoadingStep ways{-90, "ways to badges", [] {
                         // All views that are pages of a window, by name. If a page has tabs of its own, they are kept with it.
                         std::map<std::string_view, const TabWindow*> pages;
                         for (auto* view = ViewRegistry::first; view; view = view->next)
                           for (auto& tab : view->tabs ? view->tabs->pages : std::vector<Tab>()) pages[tab.view];
                         for (auto* view = ViewRegistry::first; view; view = view->next)
                           if (view->tabs && pages.contains(view->name)) pages[view->name] = view->tabs;
                         for (auto* view = ViewRegistry::first; view; view = view->next)
                           if (!pages.contains(view->name) || view->sys_id.size() == 1) enter(*view, pages, {});
                       }};
}  // namespace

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
/// Windows and tabs name the badges that they show, so that a badge stays dark while the player can't get to it.
const LoadingStep ways{-90, "ways to badges", [] {
                         // Views that are pages of others, by name, with the tabs that they have themselves.
                         std::map<std::string_view, const TabWindow*> pages;
                         for (auto* view = ViewRegistry::first; view; view = view->next)
                           for (auto& tab : view->tabs ? view->tabs->pages : std::vector<Tab>()) pages[tab.view];
                         for (auto* view = ViewRegistry::first; view; view = view->next)
                           if (view->tabs && pages.contains(view->name)) pages[view->name] = view->tabs;
                         for (auto* view = ViewRegistry::first; view; view = view->next)
                           if (!pages.contains(view->name) || view->sys_id.size() == 1) enter(*view, pages, {});
                       }};
}  // namespace

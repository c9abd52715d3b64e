#include "core/ui/tabs.h"

#include "core/ask/gates.h"
#include "core/ui/reddot.h"
#include "platform/art/skin.h"

static constexpr std::string_view layouts[] = {"baseBigWin", "pageMenu", "PageChildView"};

TabWindow::TabWindow(ViewRow row, Frame frame, std::string_view title, std::vector<Tab> tabs, Make* make)
    : ViewRow(row), title(title), pages(std::move(tabs)) {
  if (layout.empty()) layout = layouts[int(frame)];
  fullscreen = fullscreen || frame == Frame::Window;  // such windows all stand in the same place, so only one is open
  this->make = make ? make : madeOf<TabView>;
  fill = [](BaseView& v, const void*) { static_cast<TabView&>(v).updateView(); };
  this->tabs = this;  // ViewRow::tabs, by which others find the tabs of a view
  next = std::exchange(ViewRegistry::first, this);
}

i64 placeOfTab(std::span<const Tab> tabs, i64 number) {
  for (i64 place = 1; place <= std::ssize(tabs); ++place) {
    const List& own = nth(tabs, place).numbers;
    if (own.empty() ? place == number : std::ranges::count(own, number) > 0) return place;
  }
  return 0;
}

SysId systemOf(const TabWindow& window, const Tab& tab, i64 place) {
  const bool hasFixedTabs = !window.pages.empty();  // others are made by the window's class, and are no parts of the system
  if (!tab.sys_id.empty() || window.sys_id.empty() || !hasFixedTabs) return tab.sys_id;
  SysId part = window.sys_id;
  part.push_back(int(tab.numbers.empty() ? place : tab.numbers.front()));
  return part;
}

namespace {
/// The part of a path that isn't open yet. A path names a tab of a window, a tab of that tab's page, and so on.
struct Goal {
  std::span<const i64> rest;
};
const Service<Goal> goal{Life::Game, 9};
}  // namespace
BaseView* openAt(std::string_view window, std::span<const i64> path) {
  the<Goal>().rest = path;  // a window that isn't open yet opens on that page at once
  BaseView* view = the<ViewManager>().openNow(window);
  the<Goal>().rest = {};
  if (view) view->jump(path);  // an open window turns to the page, which takes the rest of the path
  return view;
}

static bool isPicture(std::string_view words) { return words.ends_with(".png"); }
/// Shows words or a picture, whose file may still be missing.
static void showTag(Widget& label, std::string_view tag) {
  label.text = isPicture(tag) ? "" : std::string(tag);
  label.lettering = isPicture(tag) ? std::string(tag) : "";
}
/// The picture of a tab's title. It is that of the page, so it fits only if no other tab has the same page.
static std::string pictureOf(const Tab& tab, const std::vector<Tab>& all) {
  const bool sharesPage = std::ranges::count(all, tab.view, &Tab::view) > 1;
  return sharesPage ? "" : text("ui/page_title/%s_n.png", tab.view);
}

TabView::TabView(std::string_view list) : titleOfLayout(root().lettering) {
  tabs.attach(root().child(list));
  tabs.onDraw([this](TabButton& b, i64 index) {
    b.self->setVisible(tabs.data().size() > 1 || !hidesOnlyTab());
    b.lab->setText(titleOf(index));
    b.lab->lettering = pictureOf(pageOf(index), pages);
    showTag(*b.tag, pageOf(index).tag);
    b.select->setVisible(index == current);
    the<RedDotManager>().showRedDot(redDotOf(index), b.self);
  });
  tabs.onClick([this](i64 index) { selectPage(index); });
}
void TabView::showTabs() {
  auto now = getTabs();
  for (auto& old : pages)
    if (std::ranges::find(now, old.view, &Tab::view) == now.end()) the<ViewManager>().close(old.view);
  if (current) {
    const Tab& chosen = pageOf(current);
    // Several tabs may have the same page. These differ by their badges.
    const auto isChosen = [&chosen](const Tab& tab) { return tab.view == chosen.view && tab.red_dot == chosen.red_dot; };
    const auto again = std::ranges::find_if(now, isChosen);
    if (again != now.end()) {
      current = again - now.begin() + 1;
    } else {
      the<ViewManager>().hide(chosen.view);  // not closed, as another tab may have that page
      current = 0;
    }
  }
  pages = std::move(now);

  List open;
  for (i64 i = 1; i <= i64(pages.size()); ++i) {
    const SysId system = systemOf(*getRow().tabs, pageOf(i), i);
    const bool isClosed = !system.empty() && ask(Ask::isSystemClosed{system});
    if (!isClosed) open.push_back(i);
  }
  const bool isAlone = (open.size() < 2 && hidesOnlyTab()) || !tabs->visible;
  if (getRow().fullscreen) placePage(isAlone);
  tabs.show(std::move(open));
  tabs.scrollInto(tabs.indexOf(current));
}
/// Puts the page into the middle if there are no tabs beside it.
void TabView::placePage(bool alone) {
  Widget& page = root().child("page");
  if (!besideTabs) besideTabs = page.x;
  page.x = alone ? (root().width - page.width) / 2 : *besideTabs;
}
void TabView::updateView() {
  showTabs();
  root().text = std::string(getRow().tabs->title);
  List open = tabs.data();
  const auto isRefused = [this](i64 i) { return pageOf(i).secondCheck && !pageOf(i).secondCheck().empty(); };
  std::erase_if(open, isRefused);
  const auto path = std::exchange(the<Goal>().rest, {});
  const i64 wanted = path.empty() ? 0 : tabOf(path[0]);
  if (std::ranges::find(open, wanted) != open.end()) {
    the<Goal>().rest = path.subspan(1);  // for the page, which may have tabs of its own
    return selectPage(wanted);
  }
  if (const i64 first = getFirstPage()) return selectPage(first);
  const auto lit = std::ranges::find_if(open, [this](i64 i) { return the<RedDotManager>().isRedById(redDotOf(i)); });
  if (!open.empty()) selectPage(lit != open.end() ? *lit : open.front());
}

/// A page may belong to several windows, but only one of them can hold it at a time. If another open window holds the page, that window is
/// closed: otherwise this one would stay empty.
static void leaveOtherWindow(std::string_view page, BaseView& tabs) {
  auto* open = the<ViewManager>().getOpenedUI(page);
  if (!open || open->getParent() == &tabs) return;
  BaseView& window = open->getWindow();
  const bool isSameWindow = &window == &tabs.getWindow();  // then only the page leaves its place
  (isSameWindow ? *open : window).close();
}
void TabView::selectPage(i64 index) {
  if (!hasPlace(pages, index) || index == current) return;
  const Tab& tab = pageOf(index);
  const SysId system = systemOf(*getRow().tabs, tab, index);
  if (!system.empty() && ask(Ask::isSystemClosed{.gate = system, .tell = true})) return;
  const std::string refusal = tab.secondCheck ? tab.secondCheck() : "";
  if (!refusal.empty()) return ask(Ask::showTip{refusal});
  if (current && pageOf(current).view != tab.view) the<ViewManager>().hide(pageOf(current).view);
  current = index;
  tabs.redraw();
  tabs.scrollInto(tabs.indexOf(index));
  nameWindow();
  leaveOtherWindow(tab.view, *this);
  if (auto* page = the<ViewManager>().open(tab.view, this)) {
    page->changPageIndex(tab.numbers.empty() ? index : tab.numbers.front());
    onChangePage(index, *page);
  }
}
/// A page with tabs of its own comes back with the tab that was chosen, and names its window after that tab.
void TabView::onShow() {
  if (current) nameWindow();
}
/// The picture of the window's title: that of the chosen tab, or of the tab that holds this page.
std::string TabView::getTitlePath() const {
  const auto path = current ? pageOf(current).titlePath : "";
  if (!path.empty()) return std::string(path);
  const auto* outer = dynamic_cast<const TabView*>(getParent());
  return outer ? outer->getTitlePath() : titleOfLayout;
}
void TabView::nameWindow() {
  const Tab& tab = pageOf(current);
  Widget& window = getWindow().root();
  window.lettering = getTitlePath();
  if (std::ranges::any_of(pages, [](auto& other) { return !other.caption.empty(); }))
    window.text = std::string(tab.caption.empty() ? getRow().tabs->title : tab.caption);
  // The window's title decides about the landscape behind it, so that it stays while the player turns the pages. If the title says nothing,
  // the tab's does.
  const size_t mood = Skin::moodOf(*window.text);
  window.setIntParam("mood", i64(mood ? mood : Skin::moodOf(titleOf(current))));
}
void TabView::jump(std::span<const i64> path) {
  if (path.empty() || !path[0]) return;
  const i64 wanted = tabOf(path[0]);
  if (!hasPlace(pages, wanted))
    return report(getRow().name, Error(text("a jump command leads to tab %s, which this window doesn't have", path[0])));
  selectPage(wanted);
  if (current != wanted) return;
  if (auto* page = the<ViewManager>().getOpenedUI(pageOf(current).view)) page->jump(path.subspan(1));
}

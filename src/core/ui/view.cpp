#include "core/ui/view.h"

#include "base/log.h"
#include "core/ask/gates.h"
#include "core/data/config.h"
#include "core/run/game.h"
#include "platform/widget/screen.h"

static const Service<ViewManager> service{Life::Run, 70};

static Widget& screenRoot() { return the<Screen>().getRoot(); }

Widget* closeButton(Widget& root) {
  for (auto name : {"closeBtn", "btnClose", "closebtn", "btnclose"})
    if (Widget* const button = root.find(name)) return button;
  return nullptr;
}

/// Whether a label in sight says that any touch closes the view.
static bool closesAtAnyTouch(const Widget& view) {
  return std::ranges::any_of(view.children, [](auto& child) {
    const bool saysSo = child->kind == Widget::Kind::Label && child->getIntParam("enter");
    return child->visible && (saysSo || closesAtAnyTouch(*child));
  });
}
BaseView::BaseView()
    : WidgetOwner(the<ViewManager>().makeWidgets()), row(*the<ViewManager>().building.row), parent(the<ViewManager>().building.parent) {
  if (auto* button = closeButton(widgets)) {
    button->clicked = [this] { close(); };
    button->setIntParam("harmless", 1);
  }
  if (closesAtAnyTouch(widgets))
    widgets.clicked = [this, cameAt = gameTime()] {
      constexpr double glance = 1;  // seconds: a touch that comes sooner was meant for what stood there before
      if (gameTime() > cameAt + glance && closesAtAnyTouch(widgets)) onBeside();
    };
}
BaseView::~BaseView() {
  for (auto* child : std::vector(children)) child->close();  // a view that failed while it was built leaves its pages behind
  if (!offScreen) widgets.removeSelf();
}
void BaseView::close() { the<ViewManager>().close(row.name); }
void BaseView::hide() { the<ViewManager>().hide(row.name); }
Timer BaseView::everySecondShown(std::function<void()> fn) {
  return every(1, [this, fn = std::move(fn)] {
    if (shown) fn();
  });
}

static std::unique_ptr<Widget> makeMask() {
  auto mask = std::make_unique<Widget>(Widget::Kind::Panel, "mask");
  mask->setSize(screenRoot().width, screenRoot().height);
  mask->swallows = true;
  mask->setIntParam("veil", 1);  // for Touches: players see what lies below the mask
  mask->setIntParam("harmless", 1);
  mask->visible = false;
  mask->opacity = 0;
  return mask;
}
ViewManager::ViewManager()
    : mask(screenRoot().add(makeMask())),
      runEnds(
          the<EventBus>().listen(eventIndex<Event::RunEnds>, this, [](void* me, const void*) { static_cast<ViewManager*>(me)->end(); })) {
  for (auto* r = ViewRegistry::first; r; r = r->next)
    if (!rows.emplace(r->name, r).second) throw Error(text("two views are called %s: rename one", r->name));
  checkSystems();
}
/// Throws if two windows have the same system: jump commands and buttons of the main screen find a window by its system.
void ViewManager::checkSystems() const {
  std::map<SysId, std::string_view> systems;
  for (auto& [name, row] : rows) {
    if (row->sys_id.empty()) continue;
    const auto [first, isNew] = systems.emplace(row->sys_id, name);
    if (isNew) continue;
    int free = row->sys_id[0];
    const auto hasWindow = [&](auto& r) { return !r.second->sys_id.empty() && r.second->sys_id[0] == free; };
    while (std::ranges::any_of(rows, hasWindow) || getConfig("SystemOpenData", free)) ++free;  // some systems have no window
    throw Error(text("%s and %s both have the system %s. Give one of them another, such as %s", first->second, name, row->sys_id[0], free));
  }
}
ViewManager::~ViewManager() { mask.removeSelf(); }
void ViewManager::end() {
  forgetWaiting();
  while (!tops.empty()) close(tops.back()->getName());
  closed.clear();
}

/// Frames a page that is shown without its window. Pages reach to their edges, so the frame is a little larger.
static void frameAround(Widget& page) {
  constexpr float margin = 12;
  Widget& frame = page.add(std::make_unique<Widget>(Widget::Kind::View));
  frame.framed = true;
  frame.setPosition(-margin, -margin);
  frame.setSize(page.width + 2 * margin, page.height + 2 * margin);
  frame.setOrder(-1);
}
/// Puts a popup at the right, beside the player's character and above the messages about what they gain.
static void standRight(Widget& popup) {
  constexpr float margin = 14, below = 252;  // margin: how far a popup's frame reaches over its edge; below: the room for the messages
  popup.setPosition(popup.parent->width - margin - popup.width, popup.parent->height - below - popup.height);
}
/// Pages stand in the holder "page" of their window, or in the window itself if it has none.
static Widget& holderOfPages(Widget& window) {
  Widget* const page = window.find("page");
  return page ? *page : window;
}
/// Frames a view that stands on the screen by itself, unless it covers the whole screen.
static void frame(Widget& root, const ViewRow& row) {
  const bool coversScreen = root.width >= screenRoot().width;
  if (coversScreen) return;
  const bool isWindow = closeButton(root);
  if (isWindow) {
    root.framed = true;  // draws the frame within the window, whose layout leaves room for it
    return;
  }
  const bool hasOwnLayer = row.order != 0;  // as the parts of the main screen, popups and tips have, but no page
  const bool isPageWithoutWindow = row.style == Style::Plain && !hasOwnLayer && !row.onMain;
  if (isPageWithoutWindow && !root.framed) frameAround(root);
}
/// Makes the widgets of the view that is being built, and puts them in their place.
Widget& ViewManager::makeWidgets() {
  const ViewRow& row = *building.row;
  BaseView* const parent = building.parent;
  const bool isInParent = parent && !row.order && !row.isModal();  // modal views, and those with an order, stand in front of their parent
  Widget& outer = isInParent ? holderOfPages(parent->widgets) : screenRoot();
  Widget& root = outer.add(loadLayout(row.layout.empty() ? row.name : row.layout));
  root.visible = false;

  // While a window is open, a popup stands in front of that window, not at the side of the screen.
  const bool isPopupAtTheSide = row.isPopup() && !row.isModal() && !isWindowOpen();
  const bool hasPlaceInLayout = root.x != 0 || root.y != 0;
  if (isPopupAtTheSide)
    standRight(root);
  else if (!hasPlaceInLayout)
    root.setPosition((outer.width - root.width) / 2, (outer.height - root.height) / 2);

  if (!isInParent) frame(root, row);
  if (row.style != Style::None) root.swallows = true;
  root.order = row.order;
  constexpr int orderOfWindows = 0;  // among these, the latest stands in front; most popups have a lower order, behind all windows
  if (row.isPopup() && !isPopupAtTheSide) root.order = std::max(orderOfWindows, row.order);
  return root;
}
/// Makes a view. Its constructor takes the row and the parent from `building`.
BaseView* ViewManager::build(const ViewRow& row, BaseView* parent) {
  const Building outer = building;
  building = {&row, parent};
  const bool isWithinAnotherConstructor = outer.row;
  if (isWithinAnotherConstructor) log_error(text("can not open ui at opening. name : %s", row.name));
  std::unique_ptr<BaseView> made;
  protect(row.name, [&] { made = row.make(); });
  building = outer;
  if (!made) return nullptr;
  BaseView* const view = made.get();
  (parent ? parent->children : tops).push_back(view);
  views[row.name] = std::move(made);
  return view;
}

BaseView* ViewManager::open(std::string_view name, BaseView* parent, const void* how) {
  const ViewRow* row = rowOf(name);
  const bool takesParameters = row && row->keep;  // keep() copies them
  if (row && how && !takesParameters) {
    report("view", Error(text("%s was opened with parameters, but its updateView() takes none", name)));
    how = nullptr;
  }
  if (!row || !row->isPopup() || parent) return openNow(name, parent, how);
  addWaiting(*row, how);
  return getOpenedUI(name);  // null until the popup's turn has come
}
bool ViewManager::Popup::isSame(const ViewRow& other, const void* otherHow) const {
  if (row != &other) return false;
  if (!how || !otherHow) return !how && !otherHow;
  return row->same && row->same(otherHow, how.get());
}
void ViewManager::addWaiting(const ViewRow& row, const void* how) {
  const auto known = [&](const Popup& popup) { return popup.isSame(row, how); };
  if (known(current) || std::ranges::any_of(waiting, known)) return;
  waiting.push_back({&row, how ? row.keep(how) : nullptr});
  dispatch(Event::UIWaits{});
}
BaseView* ViewManager::openNow(std::string_view name, BaseView* parent, const void* how) {
  log_debug(text("UI=open UI : %s", name));
  const ViewRow* row = rowOf(name);
  if (!row) {
    report("view", Error(text("ui is not exists : %s", name)));
    return nullptr;
  }
  if (!row->sys_id.empty() && ask(Ask::isSystemClosed{.gate = row->sys_id, .tell = true})) return nullptr;
  if (parent && parent->closed) return nullptr;
  if (row->isFullScreen() && !getOpenedUI(name)) {
    const std::string_view former = fullscreen;
    close(former);
    // A handler of this close may have opened yet another full-screen view, which would lie hidden behind `name`.
    const bool isAnotherOpen = fullscreen != former && fullscreen != name;
    if (isAnotherOpen) close(fullscreen);
  }
  if (auto* open = getOpenedUI(name)) {  // it was open before, or a handler of that close has opened it
    log_debug(text("ui is opened : %s", name));
    if (how && row->fill) protect(name, [&] { row->fill(*open, how); });
    show(name);
    return open;
  }

  if (row->isFullScreen()) fullscreen = row->name;
  BaseView* view = build(*row, parent);
  if (!view) return nullptr;
  if (row->fill) protect(name, [&] { row->fill(*view, how); });
  show(name);
  if (!parent && row->closeOther) closeOtherView({&row->name, 1});
  if (view->closed) return nullptr;                        // it has closed itself in updateView() or onShow()
  const std::string event = text("UIOpen %s", row->name);  // slow openings are reported by this name
  const Event::UIOpen opened{{view, *row}};
  the<EventBus>().dispatch(eventIndex<Event::UIOpen>, event, &opened);
  dispatch(Event::UIOpenEnd{{view, *row}});
  return view;
}

void ViewManager::close(std::string_view name) {
  log_debug(text("UI=close UI : %s", name));
  BaseView* view = getOpenedUI(name);
  if (!view) {  // it may be a popup that still waits for its turn
    std::erase_if(waiting, [=](auto& popup) { return popup.row->name == name; });
    return;
  }
  const bool isAlreadyClosing = std::exchange(view->closed, true);
  if (isAlreadyClosing) return;
  const ViewRow& row = view->row;
  for (auto* child : std::vector(view->children)) child->close();
  view->wanted = false;
  showOrHide(*view);

  dispatch(Event::UIClose{{view, row}});
  protect(name, [&] { view->onClose(); });
  view->release();

  std::erase(view->parent ? view->parent->children : tops, view);
  view->offScreen = view->widgets.removeFromParent();
  closed.push_back(std::move(views.extract(row.name).mapped()));  // lives on until the next frame: its own button may have closed it
  the<TimerManager>().delayToNextFrame([this] { closed.clear(); });
  if (row.order == UI_ORDER_FRAME_CHILD) fullscreen = {};  // so the next full-screen view doesn't close the one that is open now
  dispatch(Event::UICloseEnd{{view, row}});
}

void ViewManager::show(std::string_view name) {
  BaseView* view = getOpenedUI(name);
  if (!view || view->closed) return;
  log_debug(text("show UI : %s", name));
  view->wanted = true;
  raise(*view);
  showOrHide(*view);
}
void ViewManager::hide(std::string_view name) {
  log_debug(text("UI=hide UI : %s", name));
  BaseView* view = getOpenedUI(name);
  if (!view) return;
  view->wanted = false;
  showOrHide(*view);
}
/// Shows or hides a view and what stands in it: a page is in sight while its window is.
void ViewManager::showOrHide(BaseView& view) {
  const bool isWindowShown = !view.parent || view.parent->shown;
  const bool belongsInSight = view.wanted && !view.crowded && isWindowShown;
  if (view.shown == belongsInSight) return;
  const auto showOrHidePages = [&] {
    for (auto* page : std::vector(view.children)) showOrHide(*page);
  };
  view.shown = view.widgets.visible = belongsInSight;
  if (belongsInSight) {
    darken();
    dispatch(Event::UIShow{{&view, view.row}});
    protect(view.row.name, [&] { view.onShow(); });
    showOrHidePages();
  } else {
    showOrHidePages();
    darken();
    dispatch(Event::UIHide{{&view, view.row}});
    protect(view.row.name, [&] { view.onHide(); });
    dispatch(Event::UIHideEnd{{&view, view.row}});
  }
}

/// Puts a view in front of the others of its order.
void ViewManager::raise(BaseView& view) {
  if (view.widgets.parent != &screenRoot()) return;
  screenRoot().add(view.widgets.removeFromParent());
  darken();
}
/// The mask stands right behind the front-most modal view, so that several views don't darken each other. A view with clear=1 in its layout
/// darkens nothing.
void ViewManager::darken() {
  auto& all = screenRoot().children;
  auto self = mask.removeFromParent();
  BaseView* front = nullptr;
  size_t place = all.size();  // the place of the front-most modal view, where the mask is put in; 0 if there is none
  while (place > 0 && !front) {
    --place;
    front = modalViewOf(*all[place]);
  }
  constexpr double fading = 0.15;  // seconds in which the screen darkens: hardly at all behind a view that is answered at once
  mask.swallows = front != nullptr;
  mask.stopAllActions();
  if (front) {
    mask.visible = true;
    mask.background = Colour{0, 0, 0, std::uint8_t(front->widgets.getIntParam("clear") ? 0 : 179)};
    mask.clicked = [front] { front->onBeside(); };
    mask.runAction(Action::fadeIn(fading));
  } else {
    mask.clicked = {};
    mask.runAction(Action::sequence({Action::fadeOut(fading), Action::show(false)}));
  }
  mask.parent = &screenRoot();
  all.insert(all.begin() + i64(place), std::move(self));
}
BaseView* ViewManager::modalViewOf(const Widget& root) const {
  for (auto& [name, view] : views)
    if (&view->widgets == &root) return view->row.isModal() && view->shown ? view.get() : nullptr;
  return nullptr;
}

/// Closes all but the spared views and those that always stay, the latest first.
void ViewManager::closeOtherView(std::span<const std::string_view> spared) {
  const auto stays = [&](const BaseView& v) {
    return v.row.allwayAlive || v.row.onMain || std::ranges::find(spared, v.getName()) != spared.end();
  };
  const auto all = tops;
  for (size_t i = all.size(); i-- > 0;)
    if (!stays(*all[i])) all[i]->close();
}
void ViewManager::closeAllTopUI() {
  forgetWaiting();
  const auto all = tops;
  for (size_t i = all.size(); i-- > 0;)
    if (all[i]->row.order != UI_ORDER_LOADING) all[i]->close();
}

BaseView* ViewManager::getOpenedUI(std::string_view name) const {
  auto v = views.find(name);
  return v == views.end() ? nullptr : v->second.get();
}
const ViewRow* ViewManager::rowOf(std::string_view name) const {
  auto r = rows.find(name);
  return r == rows.end() ? nullptr : r->second;
}
bool ViewManager::isOpened(std::string_view name) const {
  auto* v = getOpenedUI(name);
  return v && v->isShow();
}
bool ViewManager::isFullScreenOpened() const {
  return std::ranges::any_of(views, [](auto& v) { return v.second->shown && v.second->row.isFullScreen(); });
}
bool ViewManager::isWindowOpen(const Rect& where) const {
  return std::ranges::any_of(
      tops, [&](auto* view) { return view->shown && view->row.isWindow() && !(view->widgets.getWorldRect() & where).isEmpty(); });
}
/// Whether a result, a question or a tip stands in front of all windows. Their order is UI_ORDER_TIP or above.
bool ViewManager::isShowingResult() const {
  return std::ranges::any_of(tops, [](auto* view) { return view->shown && view->row.isModal() && view->row.order >= UI_ORDER_TIP; });
}
BaseView* ViewManager::getFrontWindow() const {
  const auto isClosedByPlayer = [](BaseView& view) {
    if (view.row.isPopup()) return view.row.isModal() || closeButton(view.widgets);  // other popups close by themselves
    return view.row.isWindow();
  };
  const auto& all = screenRoot().children;
  for (size_t i = all.size(); i-- > 0;)
    for (auto& [name, view] : views)  // all views, not only `tops`: a page may have opened one in front of its window
      if (&view->widgets == all[i].get() && view->shown && isClosedByPlayer(*view)) return view.get();
  return nullptr;
}
/// Whether any part of the main screen is hidden. Others may stay in sight, as the skills do in an arena for a player who fights by hand.
bool ViewManager::isMainHidden() const {
  return std::ranges::any_of(tops, [](auto* view) { return view->row.onMain && !view->shown; });
}

#include "core/ui/turns.h"

#include "core/ask/gates.h"
#include "core/ui/motion.h"
#include "platform/widget/screen.h"

static const Service<Turns> service{Life::Run, 71};
static constexpr double rhythm = 0.25;  // seconds; also between two popups, so that a second touch doesn't hit the next one
static constexpr double calm = 1.5;     // seconds from a window to a popup: if the window leads to a fight, it would only flash

Turns::Turns() : tick(every(rhythm, [this] { look(); })) {
  listen<&Turns::onWaits, &Turns::onOpen, &Turns::onShow, &Turns::onClick, &Turns::onHide, &Turns::onClose>();
}

// --- popups

void Turns::onWaits(const Event::UIWaits&) {
  constexpr double moment = 0.05;  // others may come with it
  soon = after(moment, [this] { giveTurn(); });
}
/// Whether nothing keeps the player from reading a popup. What a touch on it has opened, such as the tip of a prize or a question, may lie
/// over it.
bool Turns::isFree(const BaseView* forWhom) const {
  const auto& views = the<ViewManager>();
  const bool liesBelow = forWhom && forWhom->isShow() && forWhom->getRow().isModal();
  const auto covers = [&](auto* view) {
    return view->isShow() && view->getRow().isWindow() && !(liesBelow && view->getRow().order >= UI_ORDER_TIP);
  };
  const auto isOther = [=](auto* view) { return view != forWhom && view->isShow() && view->getRow().isPopup(); };
  return !views.isMainHidden() && !the<Screen>().editor.isOpen() && !ask(Ask::isPlayerBusy{}) &&
         std::ranges::none_of(views.getTopViews(), [&](auto* view) { return covers(view) || isOther(view); });
}
/// For how many seconds a popup counts as seen when it comes back, or says something new: so few that it can still be read and answered.
/// One that waits for its answer stays anyway.
static double seenAtReturn(const ViewRow& popup, double seen) {
  constexpr double readable = 6;
  return popup.stays > 0 ? std::clamp(popup.stays - readable, 0., seen) : seen;
}
void BaseView::keepReadable() {
  seen = seenAtReturn(row, seen);
  if (!root().getIntParam("fades")) return;
  root().setIntParam("fades", false);
  root().stopAllActions();
  root().opacity = 1;
}
void Turns::giveTurn() {
  constexpr double rest = 15;  // seconds until the next popup that steps aside by itself, for a player who has let one pass
  auto& views = the<ViewManager>();
  const auto rests = [this](auto& popup) { return popup.row->stays > 0 && sinceLetPass < rest; };
  const auto rank = [&](auto& popup) { return std::tuple(!rests(popup), !unanswered.contains(popup.row), popup.row->order); };
  while (!views.waiting.empty() && freeFor >= calm && isFree(views.getCurrentPopup())) {
    const auto next = std::ranges::max_element(views.waiting, {}, rank);  // of equal ones the first
    if (rests(*next)) return;
    if (views.current.row) return makeRoom(*next->row);
    const auto popup = std::move(*next);
    views.waiting.erase(next);
    views.current = popup;
    unanswered.erase(popup.row);
    if (auto* view = views.openNow(popup.row->name, nullptr, popup.how.get()))
      view->seen = seenAtReturn(*popup.row, popup.seen);
    else
      views.current = {};  // it doesn't open: it has lost its sense meanwhile
  }
}
/// A finger that is already on its way means what stood there before: touches go through the view until the player can have seen it.
void Turns::comeSoftly(BaseView& view) {
  constexpr double reaction = 0.4;
  if (&view == the<ViewManager>().getCurrentPopup()) cameAt = gameTime();
  view.root().setIntParam("yields", true);
  arrivals[view.getName()] = after(reaction, [name = view.getName()] {
    if (auto* there = the<ViewManager>().getOpenedUI(name)) there->root().setIntParam("yields", false);
  });
}
/// While the view fades it can still be touched: otherwise a finger that is already on its way would send the character to that place.
static void fadeAway(Widget& root, std::function<void()> then) {
  constexpr double fades = 0.4;
  root.setIntParam("fades", true);
  root.runAction(Action::sequence({Action::fadeOut(fades), Action::call(std::move(then))}));
}
/// Lets the current popup give way to another one that waits, and come back later. One that would step aside by itself gives way to a more
/// important one, unless that was left unanswered before: otherwise the two would take turns for ever. One that nobody has answered for
/// long gives way to any. A popup that has just come stays for a glance first: otherwise it would only flash.
void Turns::makeRoom(const ViewRow& next) {
  constexpr double patience = 45;  // seconds: longer than any popup counts down
  constexpr double glance = 2;
  auto current = the<ViewManager>().current;
  auto* const popup = the<ViewManager>().getCurrentPopup();
  if (popup && (popup->root().getIntParam("fades") || (popup->isShow() && gameTime() < cameAt + glance))) return;
  const bool isTimed = current.row->stays > 0;
  const bool isLess = isTimed && current.row->order < next.order && !unanswered.contains(&next);
  const bool isOld = popup && popup->seen >= patience && current.seen < patience;
  if (!isLess && !isOld) return;
  current.seen = popup && isTimed ? popup->seen : 0;
  const auto close = [this, current, isOld] {
    if (isOld) unanswered.insert(current.row);
    the<ViewManager>().waiting.push_back(current);
    the<ViewManager>().close(current.row->name);
  };
  if (popup)
    fadeAway(popup->root(), close);
  else
    close();
}
void Turns::onShow(const Event::UIShow& e) {
  auto* popup = the<ViewManager>().getCurrentPopup();
  if (popup && e.row.isWindow()) isGlance = e.row.style == Style::Prop && (popup->isShow() || isGlance);
  if (popup && popup->isShow() && !isFree(popup)) popup->hide();
  if (&e.row == the<ViewManager>().current.row || (e.row.comes == Comes::Beside && !e.ui->seen)) comeSoftly(*e.ui);
  arrange();
}
/// An answer may lead the player away: the next popup waits until they have arrived. Or the popup asks something more: it stays long enough
/// for that to be read, even if it was just fading.
void Turns::onClick(const Event::ClickWidget& e) {
  for (auto* view : the<ViewManager>().getTopViews())
    if (view->root().getIntParam("fades") && e.widget->isWithin(view->root())) view->keepReadable();
  if (auto* popup = the<ViewManager>().getCurrentPopup(); popup && e.widget->isWithin(popup->root())) freeFor = popup->seen = 0;
}
void Turns::onClose(const Event::UICloseEnd& e) {
  if (auto& current = the<ViewManager>().current; &e.row == current.row) {
    current = {};
    tick = every(rhythm, [this] { look(); });
  }
  untouched.erase(&e.row);
  arrange();
}
void Turns::onOpen(const Event::UIOpenEnd& e) {
  constexpr double away = 5;
  const bool isUnasked = !e.row.sys_id.empty() && the<Screen>().getIdle() > away;
  if (!e.ui->getParent() && e.row.isWindow() && (isUnasked || e.row.stays > 0)) untouched[&e.row] = 0;
}
/// Closes windows that have come unasked and that nobody touches. No popup comes while a window is open, and a player who hunts overnight
/// closes none until the morning.
void Turns::closeUntouched() {
  constexpr double patience = 60;
  const bool isThere = the<Screen>().getIdle() < 2 * rhythm;
  std::erase_if(untouched,
                [=](auto& window) { return !the<ViewManager>().getOpenedUI(window.first->name) || (isThere && window.first->stays <= 0); });
  for (auto& [row, seconds] : untouched) seconds = isThere ? 0 : seconds + rhythm;
  const auto isOld = [](auto& window) { return window.second >= (window.first->stays > 0 ? window.first->stays : patience); };
  const auto old = std::ranges::find_if(untouched, isOld);
  if (old != untouched.end()) stepAside(*the<ViewManager>().getOpenedUI(old->first->name));
}

void Turns::look() {
  auto& views = the<ViewManager>();
  auto* popup = views.getCurrentPopup();
  freeFor = isFree(popup) ? freeFor + rhythm : 0;
  sinceLetPass += rhythm;
  const bool leaves = popup && popup->isShow() && freeFor == 0 && !popup->root().getIntParam("fades");  // one that fades can be pressed
  if (leaves) {
    if (the<Screen>().getIdle() > rhythm)
      giveWay(*popup);
    else
      popup->hide();
  }
  if (popup && !popup->isShow() && freeFor >= (isGlance ? rhythm : calm)) {
    popup->seen = seenAtReturn(popup->row, popup->seen);
    views.show(popup->getName());
  }
  closeUntouched();
  giveTurn();
  arrange();
  for (size_t i = 0; i < views.getTopViews().size(); ++i)  // by place: a view that steps aside may leave the list
    if (auto& view = *views.getTopViews()[i];
        view.isShow() && !views.isReading() && (view.seen += rhythm) >= view.row.stays && view.row.stays > 0)
      stepAside(view);
}
/// A popup gives way to a fight, and comes back after it.
void Turns::giveWay(BaseView& popup) {
  fadeAway(popup.root(), [&popup] {
    popup.hide();
    popup.root().setIntParam("fades", false);
    popup.root().opacity = 1;
  });
}
void Turns::stepAside(BaseView& view) {
  if (&view == the<ViewManager>().getCurrentPopup()) sinceLetPass = 0;
  view.seen = 0;
  if (const auto window = untouched.find(&view.row); window != untouched.end()) window->second = 0;
  view.onStepAside();
  const auto close = [name = view.getName()] { the<ViewManager>().close(name); };
  if (const Widget* icon = view.getIcon()) return flyInto(view.root(), icon->getWorldRect(), close);
  fadeAway(view.root(), close);
}

// --- what stands beside the parts of the main screen

/// Whether the test holds for the place of a view; if touches go through the view, for that of any widget in it.
template <class Test> static bool isAnywhere(BaseView& view, Test test) {
  const Widget& root = view.root();
  if (view.getRow().style != Style::None) return test(root.getWorldRect());
  return std::ranges::any_of(root.children, [&](auto& part) { return part->visible && test(part->getWorldRect()); });
}
bool Turns::isTaken(const Rect& place) const {
  return std::ranges::any_of(the<ViewManager>().getTopViews(), [&](auto* view) {
    const auto& row = view->getRow();
    return view->isShow() && (row.order < 0 || row.isPopup()) && row.comes != Comes::Beside &&
           isAnywhere(*view, [&](const Rect& other) { return !(other & place).isEmpty(); });
  });
}
/// Whether an earlier offer stands there. Offers don't cover one another: the earlier one steps aside in time.
bool Turns::isOfferedBefore(const BaseView& view, const Rect& place) const {
  const auto standsThere = [&](BaseView* other) {
    return other->row.comes == Comes::Beside && other->row.stays > 0 && other->isShow() &&
           isAnywhere(*other, [&](const Rect& taken) { return !(taken & place).isEmpty(); });
  };
  return view.row.stays > 0 && std::any_of(looked.begin(), std::ranges::find(looked, &view), standsThere);
}
void Turns::arrange() {
  if (std::exchange(arranging, true)) return;
  auto& views = the<ViewManager>();
  looked = views.getTopViews();  // a copy: to show one may open others
  for (auto* view : looked) {
    if (view->row.comes == Comes::Beside)
      view->crowded =
          views.isMainHidden() || isAnywhere(*view, [&](const Rect& place) { return isTaken(place) || isOfferedBefore(*view, place); });
    else if (view->row.isPopup() && !view->row.isModal() && view != views.getCurrentPopup())  // a popup that the player has opened
      view->crowded = views.isShowingResult();
    views.settle(*view);
  }
  arranging = false;
}

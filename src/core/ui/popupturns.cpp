#include "core/ui/popupturns.h"

#include "core/ask/gates.h"
#include "core/ui/motion.h"
#include "platform/widget/screen.h"

static const Service<PopupTurns> service{Life::Run, 71};
// Seconds between two calls of look(), and between two popups, so that a second touch doesn't hit the next popup.
static constexpr double rhythm = 0.25;
// Seconds between a window and the next popup. The window may lead to a fight, and a popup that came at once would only flash.
static constexpr double calm = 1.5;

PopupTurns::PopupTurns() : tick(every(rhythm, [this] { look(); })) {
  listen<&PopupTurns::onWaits, &PopupTurns::onOpen, &PopupTurns::onShow, &PopupTurns::onClick, &PopupTurns::onHide, &PopupTurns::onClose>();
}

// ---- popups ----

void PopupTurns::onWaits(const Event::UIWaits&) {
  constexpr double moment = 0.05;  // seconds to wait for other popups that come at the same time
  soon = after(moment, [this] { giveTurn(); });
}
/// Whether nothing keeps the player from reading a popup. What a touch on it has opened, such as the tip of a prize or a question, may lie
/// over it.
bool PopupTurns::isFree(const BaseView* forWhom) const {
  const auto& views = the<ViewManager>();
  const bool liesBelow = forWhom && forWhom->isShow() && forWhom->getRow().isModal();
  const auto covers = [&](auto* view) {
    return view->isShow() && view->getRow().isWindow() && !(liesBelow && view->getRow().order >= UI_ORDER_TIP);
  };
  const auto isOther = [=](auto* view) { return view != forWhom && view->isShow() && view->getRow().isPopup(); };
  if (views.isMainHidden() || the<Screen>().editor.isOpen() || ask(Ask::isPlayerBusy{})) return false;
  return std::ranges::none_of(views.getTopViews(), [&](auto* view) { return covers(view) || isOther(view); });
}
/// For how many seconds a popup counts as shown when it comes back or shows something new. Enough time must be left to read and answer it,
/// unless it waits for its answer anyway.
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
void PopupTurns::giveTurn() {
  constexpr double rest = 15;  // for so many seconds after an unanswered popup, only popups come that wait for their answer
  auto& views = the<ViewManager>();
  const auto mustRest = [this](auto& popup) { return popup.row->stays > 0 && sinceUnanswered < rest; };
  const auto rank = [&](auto& popup) { return std::tuple(!mustRest(popup), !unanswered.contains(popup.row), popup.row->order); };
  while (!views.waiting.empty() && freeFor >= calm && isFree(views.getCurrentPopup())) {
    const auto next = std::ranges::max_element(views.waiting, {}, rank);  // the first one of equal rank
    if (mustRest(*next)) return;
    if (views.current.row) return makeRoom(*next->row);
    const auto popup = std::move(*next);
    views.waiting.erase(next);
    views.current = popup;
    unanswered.erase(popup.row);
    constexpr BaseView* noParent = nullptr;
    if (auto* view = views.openNow(popup.row->name, noParent, popup.how.get()))
      view->seen = seenAtReturn(*popup.row, popup.seen);
    else
      views.current = {};  // the popup didn't open, or has closed itself at once
  }
}
/// A finger that is already on its way means what was there before. Until the player can have seen the view, touches go through it.
void PopupTurns::letTouchesThrough(BaseView& view) {
  constexpr double reaction = 0.4;
  if (&view == the<ViewManager>().getCurrentPopup()) cameAt = gameTime();
  view.root().setIntParam("yields", true);
  arrivals[view.getName()] = after(reaction, [name = view.getName()] {
    if (auto* arrived = the<ViewManager>().getOpenedUI(name)) arrived->root().setIntParam("yields", false);
  });
}
/// While the view fades it can still be touched: otherwise a finger that is already on its way would send the character to that place.
static void fadeAway(Widget& root, std::function<void()> then) {
  constexpr double fades = 0.4;
  root.setIntParam("fades", true);
  root.runAction(Action::sequence({Action::fadeOut(fades), Action::call(std::move(then))}));
}
/// Lets the current popup give way to a waiting one, and come back later. A popup that steps aside by itself gives way only to a more
/// important one, and not if the player has left that one unanswered: otherwise the two would take turns for ever. After a long time
/// without an answer, any popup gives way to any other. A popup that has just come stays for a moment first: otherwise it would only flash.
void PopupTurns::makeRoom(const ViewRow& next) {
  constexpr double patience = 45;  // seconds: longer than any popup counts down
  constexpr double glance = 2;
  auto current = the<ViewManager>().current;
  auto* const popup = the<ViewManager>().getCurrentPopup();
  const bool isFading = popup && popup->root().getIntParam("fades");
  const bool hasJustCome = popup && popup->isShow() && gameTime() < cameAt + glance;
  if (isFading || hasJustCome) return;
  const bool isTimed = current.row->stays > 0;
  const bool isLessImportant = isTimed && current.row->order < next.order && !unanswered.contains(&next);
  const bool wasOldBefore = current.seen >= patience;  // when it last gave way: otherwise it would do so again as soon as it is back
  const bool isOld = popup && popup->seen >= patience && !wasOldBefore;
  if (!isLessImportant && !isOld) return;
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
void PopupTurns::onShow(const Event::UIShow& e) {
  auto* popup = the<ViewManager>().getCurrentPopup();
  if (popup && e.row.isWindow()) {
    const bool isTip = e.row.style == Style::Prop;
    const bool wasHidden = !popup->isShow();  // already before this window came
    onlyTipsHidePopup = isTip && (!wasHidden || onlyTipsHidePopup);
  }
  if (popup && popup->isShow() && !isFree(popup)) popup->hide();
  const bool isCurrentPopup = &e.row == the<ViewManager>().current.row;
  const bool isNewOffer = e.row.comes == Comes::Beside && !e.ui->seen;
  if (isCurrentPopup || isNewOffer) letTouchesThrough(*e.ui);
  arrange();
}
/// An answer may lead the player away: the next popup waits until they have arrived. Or it makes the popup ask something more: then the
/// popup stays long enough to be read, even if it was just fading.
void PopupTurns::onClick(const Event::ClickWidget& e) {
  for (auto* view : the<ViewManager>().getTopViews())
    if (view->root().getIntParam("fades") && e.widget->isWithin(view->root())) view->keepReadable();
  auto* popup = the<ViewManager>().getCurrentPopup();
  if (!popup || !e.widget->isWithin(popup->root())) return;
  popup->seen = 0;
  freeFor = 0;
}
void PopupTurns::onClose(const Event::UICloseEnd& e) {
  if (auto& current = the<ViewManager>().current; &e.row == current.row) {
    current = {};
    tick = every(rhythm, [this] { look(); });  // begins anew, so that the next popup doesn't come before a whole pause is over
  }
  untouched.erase(&e.row);
  arrange();
}
void PopupTurns::onOpen(const Event::UIOpenEnd& e) {
  constexpr double away = 5;
  if (e.ui->getParent() || !e.row.isWindow()) return;
  const bool isOfSystem = !e.row.sys_id.empty();  // unlike messages, questions and tips
  const bool isUnasked = isOfSystem && the<Screen>().getIdle() > away;
  if (isUnasked || e.row.stays > 0) untouched[&e.row] = 0;
}
/// Closes windows that opened without a touch, and those that stay only for a while (ViewRow::stays), once nobody has touched the screen
/// for long enough. No popup comes while a window is open, so a player who hunts overnight would miss all popups until the morning.
void PopupTurns::closeUntouched() {
  constexpr double patience = 60;
  const bool isTouched = the<Screen>().getIdle() < 2 * rhythm;  // the player is there, and can close windows themselves
  std::erase_if(untouched, [=](auto& window) {
    const bool isClosed = !the<ViewManager>().getOpenedUI(window.first->name);
    return isClosed || (isTouched && window.first->stays <= 0);
  });
  for (auto& [row, seconds] : untouched) seconds = isTouched ? 0 : seconds + rhythm;
  const auto isOld = [](auto& window) { return window.second >= (window.first->stays > 0 ? window.first->stays : patience); };
  const auto old = std::ranges::find_if(untouched, isOld);
  if (old != untouched.end()) stepAside(*the<ViewManager>().getOpenedUI(old->first->name));
}

/// Runs every `rhythm` seconds: hides the popup or shows it again, and gives the next one its turn.
void PopupTurns::look() {
  auto& views = the<ViewManager>();
  auto* popup = views.getCurrentPopup();
  freeFor = isFree(popup) ? freeFor + rhythm : 0;
  sinceUnanswered += rhythm;
  // A popup that fades can still be pressed.
  const bool mustLeave = popup && popup->isShow() && freeFor == 0 && !popup->root().getIntParam("fades");
  if (mustLeave) {
    const bool isUntouched = the<Screen>().getIdle() > rhythm;
    if (isUntouched)
      giveWay(*popup);  // not at once: a finger may be on its way to the popup
    else
      popup->hide();
  }
  const bool mayReturn = popup && !popup->isShow() && freeFor >= (onlyTipsHidePopup ? rhythm : calm);
  if (mayReturn) {
    popup->seen = seenAtReturn(popup->row, popup->seen);
    views.show(popup->getName());
  }
  closeUntouched();
  giveTurn();
  arrange();
  for (size_t i = 0; i < views.getTopViews().size(); ++i) {  // by index, as a view that steps aside may leave the list
    auto& view = *views.getTopViews()[i];
    if (!view.isShow() || views.isWindowOpen()) continue;
    view.seen += rhythm;
    if (view.row.stays > 0 && view.seen >= view.row.stays) stepAside(view);
  }
}
/// Hides a popup that the player can't read now, such as during a fight. look() shows it again later.
void PopupTurns::giveWay(BaseView& popup) {
  fadeAway(popup.root(), [&popup] {
    popup.hide();
    popup.root().setIntParam("fades", false);
    popup.root().opacity = 1;
  });
}
void PopupTurns::stepAside(BaseView& view) {
  if (&view == the<ViewManager>().getCurrentPopup()) sinceUnanswered = 0;
  // The view is still open while it fades. Its time begins anew, so that look() and closeUntouched() don't let it step aside once more.
  view.seen = 0;
  if (const auto window = untouched.find(&view.row); window != untouched.end()) window->second = 0;
  view.onStepAside();
  const auto close = [name = view.getName()] { the<ViewManager>().close(name); };
  if (const Widget* icon = view.getIcon()) return flyInto(view.root(), icon->getWorldRect(), close);
  fadeAway(view.root(), close);
}

// ---- what stands beside the parts of the main screen ----

/// Whether the test holds for the place of a view. If touches go through the view, the test must hold for any of the widgets in it.
template <class Test> static bool isAnywhere(BaseView& view, Test test) {
  const Widget& root = view.root();
  if (view.getRow().style != Style::None) return test(root.getWorldRect());
  return std::ranges::any_of(root.children, [&](auto& part) { return part->visible && test(part->getWorldRect()); });
}
bool PopupTurns::isTaken(const Rect& place) const {
  return std::ranges::any_of(the<ViewManager>().getTopViews(), [&](auto* view) {
    const auto& row = view->getRow();
    const bool isOnMainScreen = row.order < 0 || row.isPopup();
    return view->isShow() && isOnMainScreen && row.comes != Comes::Beside &&
           isAnywhere(*view, [&](const Rect& other) { return !(other & place).isEmpty(); });
  });
}
/// Whether an earlier offer stands at that place. Offers don't cover one another, and the earlier one steps aside in time.
bool PopupTurns::isOfferedBefore(const BaseView& view, const Rect& place) const {
  const auto standsThere = [&](BaseView* other) {
    return other->row.comes == Comes::Beside && other->row.stays > 0 && other->isShow() &&
           isAnywhere(*other, [&](const Rect& taken) { return !(taken & place).isEmpty(); });
  };
  return view.row.stays > 0 && std::any_of(looked.begin(), std::ranges::find(looked, &view), standsThere);
}
void PopupTurns::arrange() {
  if (arranging) return;  // showing or hiding a view calls this function again
  arranging = true;
  auto& views = the<ViewManager>();
  looked = views.getTopViews();  // a copy, as showing a view may open others
  for (auto* view : looked) {
    if (view->row.comes == Comes::Beside)
      view->crowded =
          views.isMainHidden() || isAnywhere(*view, [&](const Rect& place) { return isTaken(place) || isOfferedBefore(*view, place); });
    else if (view->row.isPopup() && !view->row.isModal() && view != views.getCurrentPopup())  // a popup that the player has opened
      view->crowded = views.isShowingResult();
    views.showOrHide(*view);
  }
  arranging = false;
}

#include "core/ui/popupturns.h"

#include "core/ask/gates.h"
#include "core/ui/motion.h"
#include "platform/widget/screen.h"

static const Service<PopupTurns> service{Life::Run, 71};
// Seconds between two calls of update(), and the shortest pause between two popups, so that a second touch doesn't hit the next one.
static constexpr double secondsPerUpdate = 0.25;
// Seconds between a window and the next popup. The window may lead to a fight, and a popup that came at once would only flash.
static constexpr double pauseAfterWindow = 1.5;

PopupTurns::PopupTurns() : tick(every(secondsPerUpdate, [this] { update(); })) {
  listen<&PopupTurns::onWaits, &PopupTurns::onOpen, &PopupTurns::onShow, &PopupTurns::onClick, &PopupTurns::onHide, &PopupTurns::onClose>();
}

// ---- popups ----

void PopupTurns::onWaits(const Event::UIWaits&) {
  constexpr double moment = 0.05;  // seconds to wait for other popups that come at the same time
  soon = after(moment, [this] { giveTurn(); });
}
/// Whether nothing keeps the player from reading a popup. The given popup, which may be null, isn't in its own way.
bool PopupTurns::canRead(const BaseView* popup) const {
  const auto& views = the<ViewManager>();
  if (views.isMainHidden() || the<Screen>().editor.isOpen() || ask(Ask::isPlayerBusy{})) return false;
  const bool takesAllTouches = popup && popup->isShow() && popup->getRow().isModal();
  const auto isInTheWay = [&](const BaseView* view) {
    const ViewRow& row = view->getRow();
    if (view == popup || !view->isShow()) return false;
    if (row.isPopup()) return true;
    const bool isOpenedFromPopup = takesAllTouches && row.order >= UI_ORDER_TIP;  // such as the tip of a prize, or a question
    return row.isWindow() && !isOpenedFromPopup;
  };
  return std::ranges::none_of(views.getTopViews(), isInTheWay);
}
/// Lowers `seen`, the seconds for which the popup was shown, so that the player has time to read and answer it before it steps aside.
static void leaveTimeToRead(const ViewRow& popup, double& seen) {
  constexpr double timeToRead = 6;
  const bool waitsForAnswer = popup.stays <= 0;  // without a time limit
  if (!waitsForAnswer) seen = std::min(seen, std::max(popup.stays - timeToRead, 0.));
}
/// Gives the player time to read a popup whose words have changed, or which they have touched while it was fading out.
void BaseView::keepReadable() {
  leaveTimeToRead(row, seen);
  if (!root().getIntParam("fades")) return;
  root().setIntParam("fades", false);
  root().stopAllActions();
  root().opacity = 1;
}
/// The waiting popup that comes next; the end of the list if none may come now.
PopupTurns::Waiting PopupTurns::chooseNext() const {
  const auto mayCome = [this](auto& popup) {
    constexpr double rest = 15;  // for so many seconds after an unanswered popup, only popups come that wait for their answer
    const bool waitsForAnswer = popup.row->stays <= 0;
    return waitsForAnswer || sinceUnanswered >= rest;
  };
  const auto rank = [&](auto& popup) {
    const bool wasLeftUnanswered = unanswered.contains(popup.row);
    return std::tuple(mayCome(popup), !wasLeftUnanswered, popup.row->order);
  };
  auto& waiting = the<ViewManager>().waiting;
  const auto next = std::ranges::max_element(waiting, {}, rank);  // the first one of equal rank
  return next != waiting.end() && mayCome(*next) ? next : waiting.end();
}
void PopupTurns::giveTurn() {
  auto& views = the<ViewManager>();
  while (secondsReadable >= pauseAfterWindow && canRead(views.getCurrentPopup())) {
    const auto next = chooseNext();
    if (next == views.waiting.end()) return;
    if (views.current.row) return makeRoom(*next->row);  // another popup has its turn, but may give way
    openWaiting(next);                                   // it may close itself at once, so one more may come
  }
}
void PopupTurns::openWaiting(Waiting next) {
  auto& views = the<ViewManager>();
  const auto popup = std::move(*next);
  views.waiting.erase(next);
  views.current = popup;
  unanswered.erase(popup.row);
  constexpr BaseView* noParent = nullptr;
  if (auto* view = views.openNow(popup.row->name, noParent, popup.how.get())) {
    view->seen = popup.seen;
    leaveTimeToRead(*popup.row, view->seen);
  } else {
    views.current = {};
  }
}
/// A finger that is already on its way means what was there before. So touches go through a new view until the player can have seen it.
void PopupTurns::letTouchesThrough(BaseView& view) {
  constexpr double reactionTime = 0.4;
  constexpr auto parameter = "letsTouchesThrough";
  view.root().setIntParam(parameter, true);
  arrivals[view.getName()] = after(reactionTime, [name = view.getName()] {
    if (auto* arrived = the<ViewManager>().getOpenedUI(name)) arrived->root().setIntParam(parameter, false);
  });
}
/// While the view fades it can still be touched: otherwise a finger that is already on its way would send the character to that place.
static void fadeAway(Widget& root, std::function<void()> then) {
  constexpr double fades = 0.4;
  root.setIntParam("fades", true);
  root.runAction(Action::sequence({Action::fadeOut(fades), Action::call(std::move(then))}));
}
/// Whether the current popup gives way to a more important one. Only a popup that steps aside by itself does so, and not if the player has
/// already ignored the more important one: otherwise the two would take turns for ever.
bool PopupTurns::givesWayToMoreImportant(const ViewRow& current, const ViewRow& next) const {
  const bool isTimed = current.stays > 0;
  return isTimed && current.order < next.order && !unanswered.contains(&next);
}
/// Lets the current popup give way to a waiting one, if that one is more important or the player ignores the current one. The current popup
/// comes back later.
void PopupTurns::makeRoom(const ViewRow& next) {
  auto* const popup = the<ViewManager>().getCurrentPopup();
  constexpr double glance = 2;  // seconds that each popup stays: otherwise it would only flash
  const bool hasJustCome = popup && popup->isShow() && gameTime() < cameAt + glance;
  const bool isFading = popup && popup->root().getIntParam("fades");
  if (hasJustCome || isFading) return;

  auto current = the<ViewManager>().current;  // a copy, which waits for its next turn
  constexpr double patience = 45;             // seconds after which an ignored popup gives way to any other
  const double secondsSeen = popup ? popup->seen : 0;
  const bool wasIgnoredBefore = current.seen >= patience;  // it came back with these seconds behind it, and would give way again at once
  // If the player has ignored both, the more important one comes first.
  const bool wouldReturnAtOnce = unanswered.contains(&next) && next.order < current.row->order;
  const bool isIgnored = secondsSeen >= patience && !wasIgnoredBefore && !wouldReturnAtOnce;
  if (!isIgnored && !givesWayToMoreImportant(*current.row, next)) return;

  const bool hasCountdown = current.row->stays > 0;
  current.seen = hasCountdown ? secondsSeen : 0;  // once back, a countdown goes on; a popup without one has its whole time again
  const auto putOff = [this, current, isIgnored] {
    if (isIgnored) unanswered.insert(current.row);
    the<ViewManager>().waiting.push_back(current);
    the<ViewManager>().close(current.row->name);
  };
  if (popup)
    fadeAway(popup->root(), putOff);
  else
    putOff();
}
void PopupTurns::onShow(const Event::UIShow& e) {
  if (auto* popup = the<ViewManager>().getCurrentPopup()) {
    const bool isTip = e.row.style == Style::Prop;  // a touch beside it closes it
    if (e.row.isWindow() && !isTip)
      onlyTipsHidePopup = false;
    else if (e.row.isWindow() && popup->isShow())
      onlyTipsHidePopup = true;  // so the popup comes back as soon as the tip is closed
    if (popup->isShow() && !canRead(popup)) popup->hide();
  }
  const bool isCurrentPopup = &e.row == the<ViewManager>().current.row;
  if (isCurrentPopup) cameAt = gameTime();
  const bool isNewOffer = e.row.comes == Comes::Beside && !e.ui->seen;
  if (isCurrentPopup || isNewOffer) letTouchesThrough(*e.ui);
  arrange();
}
/// What the player has just pressed stays long enough to be read, and the next popup waits.
void PopupTurns::onClick(const Event::ClickWidget& e) {
  const auto isPressed = [&](BaseView& view) { return e.widget->isWithin(view.root()); };
  for (auto* view : the<ViewManager>().getTopViews()) {
    const bool isFading = view->root().getIntParam("fades");
    if (isFading && isPressed(*view)) view->keepReadable();
  }
  auto* popup = the<ViewManager>().getCurrentPopup();
  if (!popup || !isPressed(*popup)) return;
  popup->seen = 0;      // the popup may ask something more, which the player needs time to read
  secondsReadable = 0;  // counts anew, as the answer may lead the player away: the next popup waits until they have arrived
}
void PopupTurns::onClose(const Event::UICloseEnd& e) {
  if (auto& current = the<ViewManager>().current; &e.row == current.row) {
    current = {};
    tick = every(secondsPerUpdate, [this] { update(); });  // begins anew, so that the next popup doesn't come before a whole pause is over
  }
  closeLater.erase(&e.row);
  arrange();
}
void PopupTurns::onOpen(const Event::UIOpenEnd& e) {
  constexpr double away = 5;
  if (e.ui->getParent() || !e.row.isWindow()) return;
  const bool isOfSystem = !e.row.sys_id.empty();  // unlike messages, questions and tips
  const bool isUnasked = isOfSystem && the<Screen>().getIdle() > away;
  if (isUnasked || e.row.stays > 0) closeLater[&e.row] = 0;
}
/// Closes windows that opened without a touch, and those that stay only for a while (ViewRow::stays), once nobody has touched the screen
/// for long enough. No popup comes while a window is open, so a player who hunts overnight would miss all popups until the morning.
void PopupTurns::closeUntouched() {
  const bool isTouched = the<Screen>().getIdle() < 2 * secondsPerUpdate;
  std::erase_if(closeLater, [isTouched](auto& window) {
    const ViewRow& row = *window.first;
    const bool isClosed = !the<ViewManager>().getOpenedUI(row.name);
    const bool isLeftToPlayer = isTouched && row.stays <= 0;  // a player who is back closes such a window by hand
    return isClosed || isLeftToPlayer;
  });
  for (auto& [row, seconds] : closeLater) seconds = isTouched ? 0 : seconds + secondsPerUpdate;
  const auto isOld = [](auto& window) {
    constexpr double patience = 60;
    const auto& [row, seconds] = window;
    return seconds >= (row->stays > 0 ? row->stays : patience);
  };
  const auto old = std::ranges::find_if(closeLater, isOld);
  if (old != closeLater.end()) stepAside(*the<ViewManager>().getOpenedUI(old->first->name));
}

/// Runs every `secondsPerUpdate` seconds: hides the popup or shows it again, and gives the next one its turn.
void PopupTurns::update() {
  auto* popup = the<ViewManager>().getCurrentPopup();
  const bool isReadable = canRead(popup);
  const bool isHidden = popup && !popup->isShow();
  secondsReadable = isReadable ? secondsReadable + secondsPerUpdate : 0;
  sinceUnanswered += secondsPerUpdate;
  if (isHidden)
    showOnceReadable(*popup);
  else if (popup && !isReadable)
    hideUnreadable(*popup);
  closeUntouched();
  giveTurn();
  arrange();
  countSeconds();
}
/// Hides a popup that the player can't read now, such as behind a window or during a fight.
void PopupTurns::hideUnreadable(BaseView& popup) {
  const bool isFading = popup.root().getIntParam("fades");
  if (isFading) return;
  // A finger may be on its way to the popup, unless the player has just touched something else, such as the button of a window.
  const bool hasJustTouched = the<Screen>().getIdle() <= secondsPerUpdate;
  if (hasJustTouched)
    popup.hide();
  else
    giveWay(popup);  // fades out, and can be pressed meanwhile
}
/// Shows a hidden popup again, a moment after the tip, the window or the fight that kept the player from reading it.
void PopupTurns::showOnceReadable(BaseView& popup) {
  const double pause = onlyTipsHidePopup ? secondsPerUpdate : pauseAfterWindow;
  if (secondsReadable < pause) return;
  leaveTimeToRead(popup.row, popup.seen);
  the<ViewManager>().show(popup.getName());
}
/// Lets the views step aside that the player has had in sight for long enough.
void PopupTurns::countSeconds() {
  auto& views = the<ViewManager>();
  for (size_t i = 0; i < views.getTopViews().size(); ++i) {  // by index, as a view that steps aside may leave the list
    auto& view = *views.getTopViews()[i];
    if (!view.isShow() || views.isWindowOpen()) continue;
    view.seen += secondsPerUpdate;
    if (view.row.stays > 0 && view.seen >= view.row.stays) stepAside(view);
  }
}
/// Lets a popup fade out. update() shows it again later.
void PopupTurns::giveWay(BaseView& popup) {
  fadeAway(popup.root(), [&popup] {
    popup.hide();
    popup.root().setIntParam("fades", false);
    popup.root().opacity = 1;
  });
}
void PopupTurns::stepAside(BaseView& view) {
  if (&view == the<ViewManager>().getCurrentPopup()) sinceUnanswered = 0;
  // The view is still open while it fades. Its time begins anew, so that update() and closeUntouched() don't let it step aside once more.
  view.seen = 0;
  if (const auto window = closeLater.find(&view.row); window != closeLater.end()) window->second = 0;
  view.onStepAside();
  const auto close = [name = view.getName()] { the<ViewManager>().close(name); };
  if (const Widget* icon = view.getIcon()) return flyInto(view.root(), icon->getWorldRect(), close);
  fadeAway(view.root(), close);
}

// ---- whether a popup has room on the main screen ----

/// Whether the condition is true for the place of a view. If touches go through the view, only its widgets take up a place, and the
/// condition must be true for one of them.
template <class Condition> static bool isTrueForPlaceOf(BaseView& view, Condition isTrueFor) {
  const Widget& root = view.root();
  if (view.getRow().style != Style::None) return isTrueFor(root.getWorldRect());
  return std::ranges::any_of(root.children, [&](auto& part) { return part->visible && isTrueFor(part->getWorldRect()); });
}
static bool covers(BaseView& view, const Rect& place) {
  return isTrueForPlaceOf(view, [&](const Rect& taken) { return !(taken & place).isEmpty(); });
}
bool PopupTurns::isTaken(const Rect& place) const {
  return std::ranges::any_of(the<ViewManager>().getTopViews(), [&](auto* view) {
    const auto& row = view->getRow();
    const bool isOnMainScreen = row.order < 0 || row.isPopup();
    const bool makesRoom = row.comes == Comes::Beside;  // steps aside for whatever wants that place
    return view->isShow() && isOnMainScreen && !makesRoom && covers(*view, place);
  });
}
/// Whether the view is an offer, and an earlier one stands at that place. Offers don't cover one another: the later one waits.
bool PopupTurns::hasEarlierOffer(const BaseView& view, const Rect& place) const {
  const auto isOffer = [](const BaseView& v) { return v.row.comes == Comes::Beside && v.row.stays > 0; };
  if (!isOffer(view)) return false;
  for (BaseView* earlier : arranged) {
    if (earlier == &view) return false;  // all others were opened later
    if (isOffer(*earlier) && earlier->isShow() && covers(*earlier, place)) return true;
  }
  return false;
}
/// Offers beside the parts of the main screen need a free place there. A popup that the player has opened makes way for a result or a
/// question, which are modal.
void PopupTurns::judgeRoom(BaseView& view) const {
  const auto& views = the<ViewManager>();
  if (view.row.comes == Comes::Beside) {
    const auto isOccupied = [&](const Rect& place) { return isTaken(place) || hasEarlierOffer(view, place); };
    view.crowded = views.isMainHidden() || isTrueForPlaceOf(view, isOccupied);
    return;
  }
  const bool cameByItself = &view == views.getCurrentPopup();
  const bool isOpenedByPlayer = view.row.isPopup() && !view.row.isModal() && !cameByItself;
  if (isOpenedByPlayer) view.crowded = views.isShowingResult();
}
void PopupTurns::arrange() {
  if (arranging) return;  // showing or hiding a view calls this function again
  arranging = true;
  arranged = the<ViewManager>().getTopViews();  // a copy, as showing a view may open others
  for (auto* view : arranged) {
    judgeRoom(*view);
    the<ViewManager>().showOrHide(*view);
  }
  arranging = false;
}

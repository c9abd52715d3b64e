#include "platform/widget/touches.h"

#include "platform/widget/handles.h"
#include "platform/widget/screen.h"

using Kind = Widget::Kind;

static bool hasCallback(const Widget& w) { return w.clicked || w.tapped || w.touched || w.elementClicked; }
bool takesTouch(const Widget& w) {
  const bool isControl = w.kind == Kind::Button || w.kind == Kind::Check || w.kind == Kind::Edit;
  return isControl || w.swallows || hasCallback(w);
}
/// The widget that a touch is for. A button or box without a callback counts as a part of the row that it stands on.
static Widget* listenerOf(Widget* taker) {
  for (Widget* w = taker; w; w = w->parent) {
    if (hasCallback(*w) || w->getIntParam("help")) return w;
    if (w->swallows || w->kind == Kind::Edit) break;  // keeps the touch from what it stands on
  }
  return taker;
}

/// The link of a text at a place on the screen; null where there is none.
static const TextRun* linkAt(Widget& w, float x, float y) {
  const Rect r = w.getWorldRect();
  for (auto& run : w.getTextBlock().runs)
    if (run.touch && Rect{r.x + run.x, r.y + run.y, run.width, run.height}.grown(4).has(x, y)) return &run;
  return nullptr;
}
static bool hasOnlyLinks(const Widget& w) { return w.kind == Kind::Label && w.elementClicked && !w.clicked && !w.tapped && !w.touched; }

// ---- lists ----

static bool canScroll(const Widget& w) { return w.scrolling && !w.scrolling->locked && w.scrolling->content > w.getRoom(); }
/// Whether a list isn't at its end yet in the direction of `by`: below 0 towards its beginning.
static bool canScrollBy(const Widget& list, float by) {
  const auto& s = *list.scrolling;
  return by < 0 ? s.offset > 0 : s.offset < s.content - list.getRoom();
}
/// The innermost list around a widget that can be scrolled and passes the test.
template <class Test> static Widget* listAround(Widget* w, Test passes) {
  while (w && !(canScroll(*w) && passes(*w))) w = w->parent;
  return w;
}
static bool anyList(const Widget&) { return true; }

/// Whether a point is on a widget. A window's frame belongs to it, although it stands around its place.
static bool isOn(const Widget& w, const Rect& place, float x, float y) {
  const float frame = w.framed && w.kind == Kind::View ? 18 : 0;
  return Rect{place.x - frame, place.y - frame, place.width + 2 * frame, place.height + 2 * frame}.has(x, y);
}
static float scaleOf(const Widget& w) { return w.width > 0 ? w.getWorldRect().width / w.width : 1; }
/// Which handle of a list a finger means, its bar or an arrow; null if neither. They can also be hit a little beside their place, and an
/// arrow of a horizontal strip on the badge above it.
static Rect Handles::* handleAt(const Widget& w, float x, float y) {
  constexpr float slack = 5, badge = 18;  // pixels
  if (!canScroll(w)) return nullptr;
  const Handles shown(w);
  const Rect r = w.getWorldRect();
  const float scale = scaleOf(w);
  const float ownX = (x - r.x) / scale;
  const float ownY = (y - r.y) / scale;
  for (auto handle : {&Handles::bar, &Handles::backArrow, &Handles::forwardArrow}) {
    const float above = w.scrolling->across && handle != &Handles::bar ? badge : 0;
    const Rect at = shown.*handle;
    const Rect target = Rect{at.x, at.y - above, at.width, at.height + above}.grown(slack);
    if (!at.isEmpty() && target.has(ownX, ownY)) return handle;
  }
  return nullptr;
}
/// Whether it is something like a button. A window isn't, even if a touch on its background closes it.
static bool isPressable(const Widget& w) {
  return w.kind != Kind::View && (w.clicked || w.tapped || w.kind == Kind::Button || w.kind == Kind::Check);
}
/// Searches from front to back for what a touch at this place is for. Returns true once that is found: a widget that takes touches, or a
/// list's handle. Only what lies in `seen` counts, as a list hides what lies outside of it. Buttons can be hit up to `slack` pixels beside
/// them.
static bool findAim(Widget& w, float x, float y, Touches::Aim& aim, Rect seen, float slack = 0) {
  if (!w.visible || w.getIntParam("letsTouchesThrough")) return false;  // set for a popup that has only just come, and isn't meant yet
  if (handleAt(w, x, y)) {
    aim.listOfHandle = aim.list = &w;
    return true;
  }
  const Rect place = w.getWorldRect();
  const Rect visible = seen & place;
  const bool inside = seen.has(x, y) && isOn(w, place, x, y);
  const bool beside = slack > 0 && !visible.isEmpty() && visible.grown(slack).has(x, y);
  if (w.clips && !inside && !beside) return false;
  for (size_t i = w.children.size(); i-- > 0;)
    if (findAim(*w.children[i], x, y, aim, w.clips ? visible : seen, slack)) return true;
  const bool isHit = inside || (beside && isPressable(w));
  if (!isHit) return false;
  if (!aim.list && canScroll(w)) aim.list = &w;  // nothing on this list takes the touch, but what is behind the list may still take it
  if (takesTouch(w) && (!hasOnlyLinks(w) || linkAt(w, x, y))) aim.widget = &w;
  return aim.widget;
}
/// Whether there is nothing to press: no widget at all, a window's empty background, or the ground of the map.
static bool isBare(const Widget* w) {
  if (!w || w->getIntParam("ground")) return true;
  const bool reacts = isPressable(*w) || w->touched || w->elementClicked || w->kind == Kind::Edit;
  return !reacts;
}
/// The nearest button that a finger has just missed. Gaps between buttons are narrower than a finger, and a touch on the map in such a gap
/// would lead the player away from the hunt.
static Widget* findJustMissed(Widget& root, float x, float y) {
  constexpr float step = 2, most = 6;  // pixels
  for (float slack = step; slack <= most; slack += step) {
    Touches::Aim near;
    const bool isFound = findAim(root, x, y, near, root.getWorldRect(), slack);
    if (isFound && near.widget && isPressable(*near.widget)) return near.widget;
  }
  return nullptr;
}
Touches::Aim Touches::aim(float x, float y) const {
  Aim at;
  findAim(root, x, y, at, root.getWorldRect());
  if (at.listOfHandle) return at;
  Widget* const missed = isBare(at.widget) ? findJustMissed(root, x, y) : nullptr;
  at.widget = listenerOf(missed ? missed : at.widget);
  if (!at.list) at.list = listAround(at.widget, anyList);  // findAim() stops at the widget, before the list around it
  return at;
}

// ---- fingers ----

// In seconds:
static constexpr double quickPause = 0.35;  // the longest pause between two touches that belong together
static constexpr double seriesLasts = 0.6;  // how long a series of quick touches goes on after the last of them
static constexpr double habitLasts = 1.2;   // how long after a click the player may touch its place once more out of mere habit

/// Buttons and the like grow a little while a finger presses them. They get their size back even if they were disabled meanwhile.
static void showPress(Widget* w, bool down) {
  if (!w || w->getIntParam("scale_disabled")) return;
  const bool grows = w->kind == Kind::Button || w->kind == Kind::Check || w->kind == Kind::Picture;
  const bool isStillGrown = !down && w->scale != 1;
  if (!grows || !(w->isUsable() || isStillGrown)) return;
  w->runAction(down ? Action::scaleTo(0.1, 1.1) : Action::sequence({Action::scaleTo(0.1, 0.9), Action::scaleTo(0.1, 1)}));
}
static void callTouched(Widget* w, Touch::Phase phase, float x, float y) {
  if (!w || !w->touched) return;
  const Rect r = w->getWorldRect();
  const float scale = scaleOf(*w);
  const auto fn = w->touched;  // a copy, as the call may replace w->touched
  callWidget(*w, "Touched", [&] { fn({phase, (x - r.x) / scale, (y - r.y) / scale}); });
}
Touches::Finger* Touches::find(int id) {
  const auto at = std::ranges::find(fingers, id, &Finger::id);
  return at == fingers.end() ? nullptr : &*at;
}
bool Touches::isPressed(const Widget& w) const { return std::ranges::find(fingers, &w, &Finger::pressed) != fingers.end(); }

static bool isNear(const Widget& w, float x, float y) {
  constexpr float slack = 8;  // pixels
  return w.getWorldRect().grown(slack).has(x, y);
}
/// The widget that a finger would touch at the point of `w` that is nearest to x and y: `w` itself, unless something hides or covers it.
Widget* Touches::findOn(const Widget& w, float x, float y) const {
  const Rect r = w.getWorldRect();
  const auto inside = [](float at, float from, float size) { return std::clamp(at, from, from + std::max(0.f, size - 1)); };
  return aim(inside(x, r.x, r.width), inside(y, r.y, r.height)).widget;
}
/// Whether a finger at this place can still touch the widget: it may have been hidden, or something may cover it.
bool Touches::isReachable(const Widget& w, float x, float y) const {
  const Widget* const found = w.isShown() ? findOn(w, x, y) : nullptr;
  return found && found->isWithin(w);
}

/// Whether a widget flashes or has a badge, which asks the player to press it.
static bool isLit(const Widget* w) { return w && (w->flashing || w->redDot); }
/// Notes what has changed at the place of the series: whether there is another widget, or another text on the same button, or whether
/// the button no longer flashes, as there is nothing more to be had.
void Touches::updatePlaceOfSeries() {
  const bool isStillThere =
      series.widget && isNear(*series.widget, series.x, series.y) && findOn(*series.widget, series.x, series.y) == series.widget;
  const Widget* const found = isStillThere ? series.widget : aim(series.x, series.y).widget;
  const std::string_view text = found ? std::string_view(*found->text) : "";
  const bool hasGoneOut = series.isLit && !isLit(found);
  series.isLit = isLit(found);
  const bool isUnchanged = found == series.widget && text == series.text && !hasGoneOut;
  if (isUnchanged) return;
  series.widget = found;
  series.text = text;
  series.unchangedFor = 0;
}
static bool isOnce(const Widget* w) {  // whether it has once=1 itself, or is part of a widget that has it
  while (w && !w->getIntParam("once")) w = w->parent;
  return w;
}
/// Returns whether a touch has to be ignored because it follows another one too quickly.
bool Touches::checkHaste(const Widget* w, float x, float y) {
  if (!continuesSeries(x, y)) return false;
  updatePlaceOfSeries();
  series.secondsLeft = seriesLasts;
  const bool wouldPayTwice = isOnce(w) && series.sinceClick < quickPause;
  if (wouldPayTwice) {
    series.sinceClick = 0;  // so that a third quick touch is ignored, too
    return true;
  }
  // The player can't mean what has only just come, such as another row that the first touch has moved below the finger.
  const bool hasJustCome = series.unchangedFor < quickPause;
  return hasJustCome;
}
static bool isSamePlace(float x, float y, float otherX, float otherY) {
  constexpr float near = 20;  // pixels
  return std::hypot(x - otherX, y - otherY) < near;
}
bool Touches::continuesSeries(float x, float y) const { return series.secondsLeft > 0 && isSamePlace(x, y, series.x, series.y); }
/// Whether a touch may be mere habit: many players press once more where they have just pressed, without seeing that something else is
/// there by now. Such a touch presses nothing in another window, unless it is harmless. It doesn't lead the player away from a hunt either,
/// nor press what the layout marks for this.
bool Touches::mayBeHabit(const Widget* w, float x, float y) const {
  const bool isWhereClicked = lastClick.habitSecondsLeft > 0 && isSamePlace(x, y, lastClick.x, lastClick.y);
  if (!w || !isWhereClicked) return false;
  const bool isInSameWindow = w->layout == lastClick.layout;
  const bool isAlike = w->name == lastClick.name && w->text == lastClick.text && w->getIntParam("about") == lastClick.about;
  if (isInSameWindow && isAlike) return false;
  if (w->getIntParam("ground")) return true;  // the character would walk away
  const bool isMarked = w->getIntParam("aimed") || isOnce(w);
  // A player who closes a window by a touch on the veil behind it has seen the button below that veil all the time, and means it. Only
  // shortly after the first touch, the next one may be the second half of a slow double click.
  const double sinceClick = habitLasts - lastClick.habitSecondsLeft;
  if (lastClick.isVeil) return isMarked && sinceClick <= seriesLasts;
  const bool isInNewWindow = !isInSameWindow && isPressable(*w);
  return isMarked || (isInNewWindow && !w->getIntParam("harmless"));
}

/// Lets a list whose arrow was touched roll on by most of what it shows.
static void scrollByArrow(Widget& list, Rect Handles::* handle) {
  if (handle == &Handles::bar) return;
  constexpr float share = 0.8f;
  const float direction = handle == &Handles::forwardArrow ? 1.f : -1.f;
  const float way = list.getRoom() * share * direction;
  list.scrolling->speed = way * rollFriction;  // friction stops a list with this speed at the end of the way
  the<Screen>().animate(list);
}
/// Stops the lists below a finger. Returns whether the touch has only done that, and presses nothing: nobody can mean a button that is just
/// passing below the finger, nor what lies behind the list. Where the list hardly moves any more, the button is meant.
static bool stopRolling(Widget* list) {
  constexpr float creeping = 100;  // pixels a second
  bool wasPassing = false;
  for (Widget* l = list; l; l = listAround(l->parent, anyList)) {
    const float speed = std::exchange(l->scrolling->speed, 0.f);
    if (std::abs(speed) > creeping) wasPassing = true;
  }
  return wasPassing;
}
bool Touches::takesNewFinger(const Widget& w) const {
  if (isPressed(w)) return false;     // by another finger: a broad thumb may count as two
  return w.isUsable() || !w.touched;  // a disabled widget's `touched` must not be called
}
/// The seconds between two clicks of a held button that repeats.
static double pauseOf(const Widget& button, double otherwise) {
  const i64 milliseconds = button.getIntParam("pause");
  return milliseconds ? double(milliseconds) / 1000 : otherwise;
}
void Touches::began(int id, float x, float y) {
  if (find(id)) ended(id, x, y);
  const auto [aimed, list, listOfHandle] = aim(x, y);
  Widget* const w = aimed && takesNewFinger(*aimed) ? aimed : nullptr;
  const bool comesTooSoon = checkHaste(w, x, y);
  const bool onlyStopsList = stopRolling(list);
  // Players may press once more out of habit, without seeing what is there by now. Such a touch can't click, but only hold a button that
  // repeats: nobody holds a button out of habit.
  const bool canOnlyHold = mayBeHabit(w, x, y);
  const bool pressesNothing = comesTooSoon || onlyStopsList || (canOnlyHold && !w->repeats);
  Widget* const pressed = pressesNothing ? nullptr : w;
  fingers.push_back({.id = id, .startX = x, .startY = y, .x = x, .y = y, .pressed = pressed, .list = list, .listOfHandle = listOfHandle});
  fingers.back().isNoClick = canOnlyHold;
  if (pressed) fingers.back().untilRepeat = pauseOf(*pressed, 0.5);
  if (listOfHandle) scrollByArrow(*listOfHandle, handleAt(*listOfHandle, x, y));
  showPress(pressed, true);
  callTouched(pressed, Touch::Began, x, y);
}
void Touches::moved(int id, float x, float y) {
  Finger* const f = find(id);
  if (!f) return;
  if (f->listOfHandle) return dragBar(*f, x, y);
  if (f->list && !f->drags) beginDrag(*f, x, y);
  if (f->drags) return drag(*f, x, y);
  f->x = x;
  f->y = y;
  callTouched(f->pressed, Touch::Moved, x, y);
}
/// Lets a finger that has moved far enough drag the list that scrolls in its direction. If no list does, the finger stays with what it has
/// pressed.
void Touches::beginDrag(Finger& f, float x, float y) {
  constexpr float slack = 14;  // pixels: a thumb that just rolls a little drags nothing. On a phone this is 1.3 mm, as in other apps
  const float aside = std::abs(x - f.startX);
  const float upOrDown = std::abs(y - f.startY);
  if (std::max(aside, upOrDown) <= slack) return;
  f.across = aside > upOrDown;
  const Widget* const anyInDirection = listAround(f.list, [&f](auto& l) { return l.scrolling->across == f.across; });
  f.drags = anyInDirection;  // drag() finds out at each move which list to scroll
  if (f.drags) {
    forgetLast();
    letGoOfPressed(f, x, y);
  } else if (f.pressed && f.pressed->touched) {
    f.list = nullptr;  // from now on the finger belongs to what it has pressed
  }
}
void Touches::letGoOfPressed(Finger& f, float x, float y) {
  Widget* const w = std::exchange(f.pressed, nullptr);
  showPress(w, false);
  callTouched(w, Touch::Leaved, x, y);
}
/// Scrolls the inner list first, and the outer one when that is at its end.
void Touches::drag(Finger& f, float x, float y) {
  constexpr double shortest = 0.004;  // seconds between two moves
  const float by = f.across ? f.x - x : f.y - y;
  f.speed = f.speed * 0.4 + 0.6 * by / std::max(f.still, shortest);  // smoothed, as single moves differ much
  f.still = 0;
  f.x = x;
  f.y = y;
  Widget* const list = listAround(f.list, [&](auto& l) { return l.scrolling->across == f.across && canScrollBy(l, by); });
  if (!list) return;
  f.dragged = list;
  list->scrollTo(list->scrolling->offset + by);
}
void Touches::dragBar(Finger& f, float x, float y) {
  const bool across = f.listOfHandle->scrolling->across;
  const float by = (across ? x - f.x : y - f.y) / scaleOf(*f.listOfHandle);
  f.x = x;
  f.y = y;
  f.listOfHandle->scrollTo(f.listOfHandle->scrolling->offset + by * Handles(*f.listOfHandle).pace);
}
/// Lets a list roll on after a drag, unless the finger has rested on it before it was lifted.
static void letRoll(Widget& list, double speed, double secondsAtRest) {
  constexpr double rest = 0.08, fastest = 4000;
  list.scrolling->speed = secondsAtRest < rest ? float(std::clamp(speed, -fastest, fastest)) : 0;
  the<Screen>().animate(list);
}
void Touches::ended(int id, float x, float y) {
  const Finger* const known = find(id);
  if (!known) return;
  const Finger f = *known;
  std::erase_if(fingers, [id](Finger& other) { return other.id == id; });
  if (f.dragged) letRoll(*f.dragged, f.speed, f.still);
  Widget* const w = f.pressed;
  if (!w) return;
  showPress(w, false);
  const bool isStillOnIt = isNear(*w, x, y);
  const bool isStroke = w->kind == Kind::View && !isSamePlace(x, y, f.startX, f.startY);  // players try to scroll any text
  const bool isClick = !f.isNoClick && !isStroke && w->isUsable() && isStillOnIt && isReachable(*w, x, y);
  callTouched(w, isStillOnIt ? Touch::Ended : Touch::Leaved, x, y);
  if (!isClick) return;
  rememberClick(*w, x, y);
  click(*w, x, y);
}
/// Notes the click for the next touch: checkHaste() compares that one with `series`, and mayBeHabit() with `lastClick`.
void Touches::rememberClick(const Widget& w, float x, float y) {
  if (!continuesSeries(x, y)) {
    series = {.x = x, .y = y, .widget = &w, .text = w.text, .isLit = isLit(&w)};
    series.unchangedFor = quickPause;  // the clicked widget counts as unchanged for long enough: the player has seen it
  }
  series.secondsLeft = seriesLasts;
  series.sinceClick = 0;
  lastClick = {.x = x, .y = y, .habitSecondsLeft = habitLasts, .layout = w.layout, .name = w.name, .text = w.text};
  lastClick.about = w.getIntParam("about");
  lastClick.isVeil = w.getIntParam("veil") != 0;
}
void Touches::letGo() {
  while (!fingers.empty()) {
    Finger f = fingers.back();
    fingers.pop_back();
    letGoOfPressed(f, f.x, f.y);
  }
}

// ---- what a finger does ----

void Touches::click(Widget& w, float x, float y) {
  if (w.kind == Kind::Check) w.checked = !w.checked;
  if (const auto* link = w.elementClicked ? linkAt(w, x, y) : nullptr) {
    const auto fn = w.elementClicked;
    const std::string value(link->value);
    return callWidget(w, "ElementClicked", [&] { fn(value); });
  }
  if (w.tapped) return countTap(w);
  const auto fn = w.clicked;  // a copy: the click may replace it or its widget
  clicked(w, fn);
}
/// Counts quick touches on a widget. Only one widget counts at a time: meanwhile, a touch on another one isn't counted, but sets the count
/// back to 0.
void Touches::countTap(Widget& w) {
  if (!taps.widget) taps = {.widget = &w, .count = 0, .secondsLeft = quickPause};
  if (taps.widget == &w)
    ++taps.count;
  else
    taps.count = 0;
  clicked(w, {});  // only announces the click: passTimeOfTaps() calls `tapped` when the series is over
}
void Touches::passTime(double delta) {
  passTimeSinceClick(delta);
  for (size_t i = 0; i < fingers.size(); ++i) {
    fingers[i].still += delta;
    if (fingers[i].pressed && fingers[i].pressed->repeats) repeat(fingers[i], delta);
  }
  passTimeOfTaps(delta);
}
/// Counts down the seconds in which a touch at the place of the last click is judged by checkHaste() and mayBeHabit().
void Touches::passTimeSinceClick(double delta) {
  if (series.secondsLeft > 0) {
    updatePlaceOfSeries();
    series.unchangedFor += delta;
    series.sinceClick += delta;
  }
  if (fingers.empty()) series.secondsLeft -= delta;  // a held finger doesn't end a series of quick touches
  lastClick.habitSecondsLeft -= delta;
}
/// Calls `tapped` with the number of quick touches once their series is over.
void Touches::passTimeOfTaps(double delta) {
  if (!taps.widget) return;
  taps.secondsLeft -= delta;
  const bool isOver = taps.secondsLeft <= 0 && !isPressed(*taps.widget);
  if (!isOver) return;
  const Taps done = std::exchange(taps, {});
  if (const auto fn = done.widget->tapped; fn && done.widget->isShown()) callWidget(*done.widget, "Tapped", [&] { fn(done.count); });
}
/// Presses a held button again and again. Waits while the finger is beside the button or the button rests.
void Touches::repeat(Finger& f, double delta) {
  const Widget& w = *f.pressed;
  const bool isCovered = !isReachable(w, f.x, f.y);  // or hidden
  if (isCovered) return letGoOfPressed(f, f.x, f.y);
  const bool waits = !w.isUsable() || !isNear(w, f.x, f.y);
  if (waits) return;
  f.untilRepeat -= delta;
  if (f.untilRepeat > 0) return;
  f.untilRepeat = std::max(0., f.untilRepeat + pauseOf(w, 0.12));
  f.isNoClick = true;
  if (const auto fn = w.clicked) fn();
}
void Touches::wheel(float x, float y, float steps) {
  constexpr float pixels = 60;  // for each step of the wheel
  Widget* const list = listAround(aim(x, y).list, [&](auto& l) { return canScrollBy(l, -steps); });
  if (!list) return;
  if (list->scrolling->paged)
    list->showPage(list->getPageIndex() - (steps > 0 ? 1 : -1));
  else
    list->scrollTo(list->scrolling->offset - steps * pixels);
}
void Touches::forget(Widget& w) {
  for (auto& f : fingers)
    for (Widget** known : {&f.pressed, &f.list, &f.dragged, &f.listOfHandle})
      if (*known == &w) *known = nullptr;
  if (taps.widget == &w) taps = {};
  if (series.widget == &w) series.widget = nullptr;
}

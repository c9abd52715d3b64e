#include "platform/widget/touches.h"

#include "platform/widget/handles.h"
#include "platform/widget/screen.h"

using Kind = Widget::Kind;

bool takesTouch(const Widget& w) {
  return w.clicked || w.tapped || w.touched || w.elementClicked || w.swallows || w.kind == Kind::Button || w.kind == Kind::Check ||
         w.kind == Kind::Edit;
}
/// The widget that a touch is for. A button or box without a callback counts as a part of the row that it stands on.
static Widget* listenerOf(Widget* taker) {
  const auto listens = [](auto& w) { return w.clicked || w.tapped || w.touched || w.elementClicked || w.getIntParam("help"); };
  Widget* w = taker;
  while (w && !listens(*w)) w = w->swallows || w->kind == Kind::Edit ? nullptr : w->parent;
  return w ? w : taker;
}

/// The link of a text at a place on the screen; null where there is none.
static const TextRun* linkAt(Widget& w, float x, float y) {
  const Rect r = w.getWorldRect();
  for (auto& run : w.getTextBlock().runs)
    if (run.touch && Rect{r.x + run.x, r.y + run.y, run.width, run.height}.grown(4).has(x, y)) return &run;
  return nullptr;
}
static bool hasOnlyLinks(const Widget& w) { return w.kind == Kind::Label && w.elementClicked && !w.clicked && !w.tapped && !w.touched; }

// lists

static bool canScroll(const Widget& w) { return w.scrolling && !w.scrolling->locked && w.scrolling->content > w.getRoom(); }
static bool hasRoom(const Widget& list, float by) {
  const auto& s = *list.scrolling;
  return by < 0 ? s.offset > 0 : s.offset < s.content - list.getRoom();
}
/// The innermost list around a widget that can be scrolled and passes the test.
template <class Test> static Widget* listAround(Widget* w, Test serves) {
  while (w && !(canScroll(*w) && serves(*w))) w = w->parent;
  return w;
}
static bool any(const Widget&) { return true; }

/// Whether a point is on a widget. A window's frame belongs to it, although it stands around its place.
static bool isOn(const Widget& w, const Rect& place, float x, float y) {
  const float frame = w.framed && w.kind == Kind::View ? 18 : 0;
  return Rect{place.x - frame, place.y - frame, place.width + 2 * frame, place.height + 2 * frame}.has(x, y);
}
static float scaleOf(const Widget& w) { return w.width > 0 ? w.getWorldRect().width / w.width : 1; }
/// Which handle of a list a finger means, its bar or an arrow; null if neither. They can also be hit a little beside their place, and an
/// arrow of a horizontal strip on the badge above it.
static Rect Handles::* handleAt(const Widget& w, float x, float y) {
  constexpr float slack = 5, badge = 18;
  if (!canScroll(w)) return nullptr;
  const Handles shown(w);
  const Rect r = w.getWorldRect();
  const float scale = scaleOf(w), ownX = (x - r.x) / scale, ownY = (y - r.y) / scale;
  for (auto handle : {&Handles::bar, &Handles::back, &Handles::on}) {
    const float above = w.scrolling->across && handle != &Handles::bar ? badge : 0;
    const Rect at = shown.*handle;
    if (!at.isEmpty() && Rect{at.x, at.y - above, at.width, at.height + above}.grown(slack).has(ownX, ownY)) return handle;
  }
  return nullptr;
}
static bool isPressable(const Widget& w) { return w.clicked || w.tapped || w.kind == Kind::Button || w.kind == Kind::Check; }
/// Searches from front to back for what a touch at this place is for; true once that is found. Only the visible part of a widget counts, as
/// a list hides what lies outside of it. Buttons can be hit up to `slack` pixels beside them.
static bool look(Widget& w, float x, float y, Touches::Aim& aim, Rect seen, float slack = 0) {
  if (!w.visible || w.getIntParam("yields")) return false;
  if (handleAt(w, x, y)) {
    aim.handled = aim.list = &w;
    return true;
  }
  const Rect place = w.getWorldRect(), part = seen & place;
  const bool inside = seen.has(x, y) && isOn(w, place, x, y);
  const bool beside = slack > 0 && !part.isEmpty() && part.grown(slack).has(x, y);
  if (w.clips && !inside && !beside) return false;
  for (size_t i = w.children.size(); i-- > 0;)
    if (look(*w.children[i], x, y, aim, w.clips ? part : seen, slack)) return true;
  if (!inside && !(beside && isPressable(w))) return false;
  if (!aim.list && canScroll(w)) aim.list = &w;
  if (takesTouch(w) && (!hasOnlyLinks(w) || linkAt(w, x, y))) aim.widget = &w;
  return aim.widget;
}
/// Whether there is nothing to press: no widget at all, a window's empty background, or the ground of the map.
static bool isBare(const Widget* w) {
  return !w || w->getIntParam("ground") || !(isPressable(*w) || w->touched || w->elementClicked || w->kind == Kind::Edit);
}
/// The nearest button that a finger has just missed. Gaps between buttons are narrower than a finger, and a touch on the map in such a gap
/// would lead the player away from the hunt.
static Widget* justMissed(Widget& root, float x, float y) {
  constexpr float step = 2, most = 6;
  for (float slack = step; slack <= most; slack += step)
    if (Touches::Aim near; look(root, x, y, near, root.getWorldRect(), slack) && near.widget && isPressable(*near.widget))
      return near.widget;
  return nullptr;
}
Touches::Aim Touches::aim(float x, float y) const {
  Aim at;
  look(root, x, y, at, root.getWorldRect());
  if (!at.handled && isBare(at.widget))
    if (Widget* const missed = justMissed(root, x, y)) at.widget = missed;
  at.widget = listenerOf(at.widget);
  if (!at.list) at.list = listAround(at.widget, any);
  return at;
}

// fingers

static constexpr double quick = 0.35;  // seconds between two touches that belong together
static constexpr double series = 0.6;  // seconds without a touch after which a series is over
static constexpr double habit = 1.2;   // seconds after a click in which the player may touch its place once more out of mere habit

/// Buttons and the like grow a little below a finger, and then get their size back: also those that were disabled meanwhile.
static void press(Widget* w, bool down) {
  if (!w || w->getIntParam("scale_disabled")) return;
  const bool grows = w->kind == Kind::Button || w->kind == Kind::Check || w->kind == Kind::Picture;
  const bool isStillGrown = !down && w->scale != 1;
  if (!grows || !(w->isUsable() || isStillGrown)) return;
  w->runAction(down ? Action::scaleTo(0.1, 1.1) : Action::sequence({Action::scaleTo(0.1, 0.9), Action::scaleTo(0.1, 1)}));
}
static void tell(Widget* w, Touch::Phase phase, float x, float y) {
  if (!w || !w->touched) return;
  const Rect r = w->getWorldRect();
  const float scale = w->width > 0 ? r.width / w->width : 1;
  const auto fn = w->touched;  // a copy: it may replace itself
  fn({phase, (x - r.x) / scale, (y - r.y) / scale});
}
Touches::Finger* Touches::find(int id) {
  const auto at = std::ranges::find(fingers, id, &Finger::id);
  return at == fingers.end() ? nullptr : &*at;
}
bool Touches::isPressed(const Widget& w) const { return std::ranges::find(fingers, &w, &Finger::pressed) != fingers.end(); }

static bool isNear(const Widget& w, float x, float y) {
  constexpr float slack = 8;
  return w.getWorldRect().grown(slack).has(x, y);
}
/// The widget that a finger would touch at the point of `w` that is nearest to x and y: `w` itself, unless something hides or covers it.
Widget* Touches::findOn(const Widget& w, float x, float y) const {
  const Rect r = w.getWorldRect();
  const auto inside = [](float at, float from, float size) { return std::clamp(at, from, from + std::max(0.f, size - 1)); };
  return aim(inside(x, r.x, r.width), inside(y, r.y, r.height)).widget;
}
bool Touches::isThere(const Widget& w, float x, float y) const {
  const Widget* const found = w.isShown() ? findOn(w, x, y) : nullptr;
  return found && found->isWithin(w);
}

static bool isCalling(const Widget* w) { return w && (w->flashing || w->redDot); }
/// Notes what has changed at the place of the last click: whether there is another widget, or another text on the same button, or whether
/// the button no longer flashes, as there is nothing more to be had.
void Touches::watchLast() {
  const bool isStill = last.widget && isNear(*last.widget, last.x, last.y) && findOn(*last.widget, last.x, last.y) == last.widget;
  const Widget* const now = isStill ? last.widget : aim(last.x, last.y).widget;
  const std::string_view text = now ? std::string_view(*now->text) : "";
  const bool isOver = last.calls && !isCalling(now);
  last.calls = isCalling(now);
  if (now == last.widget && text == last.text && !isOver) return;
  last.widget = now;
  last.text = text;
  last.steady = 0;
}
static bool isOnce(const Widget* w) {  // whether it has once=1 itself, or is part of a widget that has it
  while (w && !w->getIntParam("once")) w = w->parent;
  return w;
}
/// Whether a touch has to be ignored because it follows another one too quickly. The player then means what was there at the first touch,
/// not what has just come, such as another row that the first touch has moved below the finger. On widgets with once=1, all quick touches
/// after the first are ignored: a double click would pay twice.
bool Touches::isHasty(const Widget* w, float x, float y) {
  if (!isAfterLast(x, y)) return false;
  watchLast();
  last.left = series;
  const bool isPaid = last.sinceClick < quick && isOnce(w);
  if (isPaid) last.sinceClick = 0;
  return isPaid || last.steady < quick;
}
static bool isSamePlace(float x, float y, float otherX, float otherY) {
  constexpr float near = 20;
  return std::hypot(x - otherX, y - otherY) < near;
}
bool Touches::isAfterLast(float x, float y) const { return last.left > 0 && isSamePlace(x, y, last.x, last.y); }
/// Whether a touch may be mere habit: many players press once more where they have just pressed, without seeing that something else is
/// there by now. This must not cost them anything, nor lead them away from a hunt, so such a touch counts for nothing on widgets with
/// once=1 or aimed=1 and on the ground of the map. But a player who closes a window by a touch on the veil behind it has seen the button
/// below that veil all the time: the next touch is meant, except soon after the first, as that may be a slow double click.
bool Touches::isOutOfHabit(const Widget* w, float x, float y) const {
  if (!w || meant.left <= 0 || !isSamePlace(x, y, meant.x, meant.y)) return false;
  const bool isSeen = meant.isVeil && meant.left < habit - series;
  const bool matters = w->getIntParam("ground") || (!isSeen && (w->getIntParam("aimed") || isOnce(w)));
  return matters && (w->name != meant.name || w->text != meant.text || w->getIntParam("about") != meant.about);
}

/// Scrolls a list whose arrow was touched, by most of what it shows.
static void turnOn(Widget& list, Rect Handles::* handle) {
  if (handle == &Handles::bar) return;
  constexpr float most = 0.8f;
  list.scrolling->speed = list.getRoom() * most * rollFriction * (handle == &Handles::on ? 1.f : -1.f);
  the<Screen>().animate(list);
}
/// Whether a touch only stops a rolling list: nobody can mean a button that is just passing below the finger. Where the list hardly moves
/// any more, the button is meant.
static bool stopsRolling(Widget* list, const Widget* w) {
  constexpr float creeping = 100;  // pixels a second
  bool stops = false;
  for (Widget* l = list; l; l = listAround(l->parent, any))
    if (std::abs(std::exchange(l->scrolling->speed, 0.f)) > creeping) stops |= w && w->isWithin(*l);
  return stops;
}
void Touches::began(int id, float x, float y) {
  if (find(id)) ended(id, x, y);
  auto [w, list, handled] = aim(x, y);
  // A widget takes only one finger: a broad thumb may count as two.
  if (w && (isPressed(*w) || (w->touched && !w->isUsable()))) w = nullptr;
  const bool isHabit = isOutOfHabit(w, x, y);
  if (isHasty(w, x, y) || (isHabit && !w->repeats)) w = nullptr;
  if (stopsRolling(list, w)) w = nullptr;
  fingers.push_back({id, x, y, x, y, w, list, nullptr, handled});
  fingers.back().repeated = isHabit;  // a short touch counts for nothing, but a player who keeps holding the button means it
  if (handled) turnOn(*handled, handleAt(*handled, x, y));
  press(w, true);
  tell(w, Touch::Began, x, y);
}
/// A finger that moves far enough drags the list that scrolls in its direction. If no list does, the finger stays with what it has pressed.
void Touches::moved(int id, float x, float y) {
  constexpr float slack = 14;  // pixels: a thumb that just rolls a little drags nothing. On a phone this is 1.3 mm, as in its own programs
  Finger* const f = find(id);
  if (!f) return;
  if (f->handled) return dragBar(*f, x, y);
  const float wide = std::abs(x - f->startX), high = std::abs(y - f->startY);
  if (f->list && !f->drags && std::max(wide, high) > slack) {
    f->across = wide > high;
    f->drags = listAround(f->list, [f](auto& l) { return l.scrolling->across == f->across; });
    if (f->drags) {
      forgetLast();
      leave(*f, x, y);
    } else if (f->pressed && f->pressed->touched) {
      f->list = nullptr;  // from now on the finger belongs to what it has pressed
    }
  }
  if (f->drags) { return drag(*f, x, y); }
  f->x = x;
  f->y = y;
  tell(f->pressed, Touch::Moved, x, y);
}
void Touches::leave(Finger& f, float x, float y) {
  Widget* const left = std::exchange(f.pressed, nullptr);
  press(left, false);
  tell(left, Touch::Leaved, x, y);
}
/// Scrolls the inner list first, and the outer one when that is at its end.
void Touches::drag(Finger& f, float x, float y) {
  constexpr double shortest = 0.004;
  const float by = f.across ? f.x - x : f.y - y;
  f.speed = f.speed * 0.4 + 0.6 * by / std::max(f.still, shortest);
  f.still = 0;
  f.x = x;
  f.y = y;
  Widget* const list = listAround(f.list, [&](auto& l) { return l.scrolling->across == f.across && hasRoom(l, by); });
  if (!list) { return; }
  f.dragged = list;
  list->scrollTo(list->scrolling->offset + by);
}
void Touches::dragBar(Finger& f, float x, float y) {
  const bool across = f.handled->scrolling->across;
  const float by = (across ? x - f.x : y - f.y) / scaleOf(*f.handled);
  f.x = x;
  f.y = y;
  f.handled->scrollTo(f.handled->scrolling->offset + by * Handles(*f.handled).pace);
}
void Touches::ended(int id, float x, float y) {
  constexpr double rest = 0.08, fastest = 4000;
  const Finger* const at = find(id);
  if (!at) { return; }
  const Finger f = *at;
  std::erase_if(fingers, [id](Finger& other) { return other.id == id; });
  if (f.dragged) {
    f.dragged->scrolling->speed = f.still < rest ? float(std::clamp(f.speed, -fastest, fastest)) : 0;
    the<Screen>().animate(*f.dragged);
  }
  Widget* const w = f.pressed;
  if (!w) return;
  press(w, false);
  const bool clicks = !f.repeated && w->isUsable() && isNear(*w, x, y) && isThere(*w, x, y);
  tell(w, isNear(*w, x, y) ? Touch::Ended : Touch::Leaved, x, y);
  if (!clicks) return;
  if (!isAfterLast(x, y)) last = {.x = x, .y = y, .widget = w, .text = w->text, .calls = isCalling(w), .steady = quick};
  last.left = series;
  last.sinceClick = 0;
  meant = {x, y, habit, w->name, w->text, w->getIntParam("about"), w->getIntParam("veil") != 0};
  click(*w, x, y);
}
void Touches::letGo() {
  while (!fingers.empty()) {
    Finger f = fingers.back();
    fingers.pop_back();
    leave(f, f.x, f.y);
  }
}

// what a finger does

void Touches::click(Widget& w, float x, float y) {
  if (w.kind == Kind::Check) w.checked = !w.checked;
  if (const auto* link = w.elementClicked ? linkAt(w, x, y) : nullptr) {
    const auto fn = w.elementClicked;
    return fn(std::string(link->value));
  }
  if (w.tapped) return tap(w);
  const auto fn = w.clicked;  // a copy: the click may replace it or its widget
  clicked(w, fn);
}
/// Counts quick touches from the first one on. If another widget that also counts them is touched, that touch is dropped, and the count
/// begins again.
void Touches::tap(Widget& w) {
  if (!taps.widget) taps = {&w, 0, quick};
  taps.count = taps.widget == &w ? taps.count + 1 : 0;
  clicked(w, {});
}
void Touches::wait(double delta) {
  if (last.left > 0) {
    watchLast();
    last.steady += delta;
    last.sinceClick += delta;
  }
  if (fingers.empty()) last.left -= delta;
  meant.left -= delta;
  for (size_t i = 0; i < fingers.size(); ++i) {
    fingers[i].still += delta;
    if (fingers[i].pressed && fingers[i].pressed->repeats) repeat(fingers[i], delta);
  }
  if (!taps.widget) return;
  taps.left -= delta;
  if (taps.left > 0 || isPressed(*taps.widget)) return;
  const Taps done = std::exchange(taps, {});
  if (const auto fn = done.widget->tapped; fn && done.widget->isShown()) fn(done.count);
}
/// Presses a held button again and again; not while the finger is beside it or the button rests.
void Touches::repeat(Finger& f, double delta) {
  constexpr double pause = 0.12;
  const Widget& w = *f.pressed;
  if (!isThere(w, f.x, f.y)) return leave(f, f.x, f.y);
  if (!w.isUsable() || !isNear(w, f.x, f.y)) return;
  f.untilRepeat -= delta;
  if (f.untilRepeat > 0) return;
  f.untilRepeat = std::max(0., f.untilRepeat + pause);
  f.repeated = true;
  if (const auto fn = w.clicked) fn();
}
void Touches::wheel(float x, float y, float steps) {
  constexpr float pixels = 60;
  Widget* const list = listAround(aim(x, y).list, [&](auto& l) { return hasRoom(l, -steps); });
  if (!list) return;
  if (list->scrolling->paged)
    list->showPage(list->getPageIndex() - (steps > 0 ? 1 : -1));
  else
    list->scrollTo(list->scrolling->offset - steps * pixels);
}
void Touches::forget(Widget& w) {
  for (auto& f : fingers)
    for (Widget** known : {&f.pressed, &f.list, &f.dragged, &f.handled})
      if (*known == &w) *known = nullptr;
  if (taps.widget == &w) taps = {};
  if (last.widget == &w) last.widget = nullptr;
}

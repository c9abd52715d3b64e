#include "platform/widget/touches.h"

#include "platform/widget/screen.h"

using Kind = Widget::Kind;

bool takesTouch(const Widget& w) {
  return w.clicked || w.doubleClicked || w.touched || w.elementClicked || w.swallows || w.kind == Kind::Button || w.kind == Kind::Check ||
         w.kind == Kind::Edit;
}
/// The front-most widget at this place that takes touches. What lies outside a list's own place is not there.
Widget* Touches::hit(Widget& w, float x, float y) {
  if (!w.visible) return nullptr;
  const bool inside = w.getWorldRect().has(x, y);
  if (w.clips && !inside) return nullptr;
  for (size_t i = w.children.size(); i-- > 0;)
    if (Widget* front = hit(*w.children[i], x, y)) return front;
  return inside && takesTouch(w) ? &w : nullptr;
}
static bool canScroll(const Widget& w) { return w.scrolling && !w.scrolling->locked && w.scrolling->content > w.getRoom(); }
static Widget* listAt(Widget& w, float x, float y) {
  if (!w.visible || (w.clips && !w.getWorldRect().has(x, y))) return nullptr;
  for (size_t i = w.children.size(); i-- > 0;)
    if (Widget* inner = listAt(*w.children[i], x, y)) return inner;
  return canScroll(w) ? &w : nullptr;
}

/// Buttons and the like answer a finger with a little life.
static void press(Widget* w, bool down) {
  const bool lives = w && w->enabled && (w->kind == Kind::Button || w->kind == Kind::Check || w->kind == Kind::Picture);
  if (!lives || w->getIntParam("scale_disabled")) return;
  w->runAction(down ? Action::scaleTo(0.1, 1.1) : Action::sequence({Action::scaleTo(0.1, 0.9), Action::scaleTo(0.1, 1)}));
}
void Touches::tell(Widget* w, Touch::Phase phase, float x, float y) {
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

void Touches::began(int id, float x, float y) {
  if (find(id)) ended(id, x, y);
  Widget* w = widgetAt(x, y);
  if (w && w->touched && std::ranges::find(fingers, w, &Finger::pressed) != fingers.end()) w = nullptr;  // it follows one finger
  Widget* scroller = w;
  while (scroller && !canScroll(*scroller)) scroller = scroller->parent;
  if (!w) scroller = listAt(root, x, y);
  if (scroller) scroller->scrolling->speed = 0;
  fingers.push_back({id, x, y, x, y, w, scroller});
  press(w, true);
  tell(w, Touch::Began, x, y);
}
void Touches::moved(int id, float x, float y) {
  constexpr float slack = 10;  // a finger trembles
  Finger* f = find(id);
  if (!f) return;
  if (f->scroller && !f->dragging) {
    const bool across = f->scroller->scrolling->across;
    f->dragging = std::abs(across ? x - f->startX : y - f->startY) > slack;
    if (f->dragging) {
      Widget* const left = std::exchange(f->pressed, nullptr);
      press(left, false);
      tell(left, Touch::Leaved, x, y);
      if (!(f = find(id))) return;
    }
  }
  if (f->dragging) return drag(*f, x, y);
  f->x = x, f->y = y;
  tell(f->pressed, Touch::Moved, x, y);
}
void Touches::drag(Finger& f, float x, float y) {
  constexpr double shortest = 0.004;
  if (f.scroller) {
    const float by = f.scroller->scrolling->across ? f.x - x : f.y - y;
    f.speed = f.speed * 0.4 + 0.6 * by / std::max(f.still, shortest);
    f.still = 0;
    f.scroller->scrollTo(f.scroller->scrolling->offset + by);
  }
  f.x = x, f.y = y;
}
void Touches::ended(int id, float x, float y) {
  constexpr double rest = 0.08, fastest = 4000;
  const Finger* const at = find(id);
  if (!at) return;
  const Finger f = *at;
  std::erase_if(fingers, [id](Finger& other) { return other.id == id; });
  if (f.dragging && f.scroller) {
    f.scroller->scrolling->speed = f.still < rest ? float(std::clamp(f.speed, -fastest, fastest)) : 0;
    the<Screen>().animate(*f.scroller);
  }
  Widget* const w = f.pressed;
  if (!w) return;
  press(w, false);
  const bool inside = w->isShown() && w->getWorldRect().grown(8).has(x, y);  // it may have been hidden since
  if (inside && w->enabled && !f.repeats) {
    if (w->touched) {
      lastClicked = nullptr;
      tell(w, Touch::Ended, x, y);
    }
    return click(*w, x, y);
  }
  tell(w, inside ? Touch::Ended : Touch::Leaved, x, y);
}
void Touches::click(Widget& w, float x, float y) {
  constexpr double twice = 0.35;
  if (w.kind == Kind::Check) w.checked = !w.checked;
  if (w.elementClicked) {
    const Rect r = w.getWorldRect();
    for (auto& run : w.getTextBlock().runs)
      if (run.touch && Rect{r.x + run.x, r.y + run.y, run.width, run.height}.grown(4).has(x, y)) {
        const auto fn = w.elementClicked;
        return fn(std::string(run.value));
      }
  }
  const bool second = w.doubleClicked && lastClicked == &w && sinceClick < twice;
  lastClicked = second ? nullptr : &w;
  sinceClick = 0;
  const auto fn = second ? w.doubleClicked : w.clicked;  // a copy: the click may replace it or its widget
  clicked(w, fn);
}
void Touches::wait(double delta) {
  constexpr double first = 0.5, next = 0.12;
  sinceClick += delta;
  for (size_t i = 0; i < fingers.size(); ++i) {
    Finger& f = fingers[i];
    f.still += delta, f.held += delta;
    if (!f.pressed || !f.pressed->repeats || !f.pressed->enabled || f.held < first + f.repeats * next) continue;
    ++f.repeats;
    if (const auto fn = f.pressed->clicked) fn();
  }
}
void Touches::wheel(float x, float y, float steps) {
  constexpr float pixels = 60;
  Widget* const list = listAt(root, x, y);
  if (!list) return;
  if (list->scrolling->paged)
    list->showPage(list->getPageIndex() - (steps > 0 ? 1 : -1));
  else
    list->scrollTo(list->scrolling->offset - steps * pixels);
}
void Touches::forget(Widget& w) {
  for (auto& f : fingers) {
    if (f.pressed == &w) f.pressed = nullptr;
    if (f.scroller == &w) f.scroller = nullptr;
  }
  if (lastClicked == &w) lastClicked = nullptr;
}

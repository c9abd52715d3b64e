/*
 * Runs the widget tree: a frame advances animations, lays widgets out if something changed, draws
 * them when there is a window, and last destroys buried widgets. Window events become touches,
 * wheel steps and typing, which look for their target with hit or listAt. A touch goes through
 * touchBegan, touchMoved and touchEnded, which share pressed, dragged and the last place; click
 * plays the first and last of them from code. Changes only raise a flag, so several between two
 * frames cost one drawing.
 */
#include "platform/screen.h"

#include <SDL.h>

#include "platform/canvas.h"
#include "platform/painter.h"

void somethingChanged() {
  if (auto* screen = maybe<Screen>()) screen->change();
}

Screen::Screen(Output output, int width, int height) : output(output), width(width), height(height), root(std::make_unique<Widget>()) {
  root->name = "root";
  root->setSize(float(width), float(height));
  if (output == Output::Window) getCanvas();
}
Screen::~Screen() {
  // Dying widgets may call forget, which uses moving and the touch pointers, so they go while
  // those members still exist.
  buried.clear();
  root.reset();
}
Canvas& Screen::getCanvas() {
  if (!canvas) canvas = std::make_unique<Canvas>(width, height, output == Output::Window);
  return *canvas;
}

// Steps through a copy, because an animation may add widgets to moving or destroy some; one that
// was forgotten meanwhile is no longer in moving, and its pointer is not followed.
void Screen::move(double delta) {
  step.assign(moving.begin(), moving.end());
  for (Widget* w : step)
    if (moving.contains(w) && !w->animate(delta)) moving.erase(w);
}
void Screen::frame(double delta) {
  if (!moving.empty()) move(delta);
  if (changed) arrange(*root);
  if (changed && output == Output::Window) {
    Painter(getCanvas()).draw(*root);
    ++drawn;
  }
  changed = false;
  buried.clear();
}
bool Screen::savePicture(const std::string& file, Widget* only) {
  arrange(*root);
  Painter(getCanvas()).draw(*root);
  const Rect all{0, 0, float(width), float(height)};
  changed = true;
  return getCanvas().save(file, only ? only->getWorldRect() & all : all);
}
void Screen::forget(Widget& w) {
  moving.erase(&w);
  for (Widget** held : {&pressed, &dragged, &edited})
    if (*held == &w) *held = nullptr;
}

// touches

static bool takesTouch(const Widget& w) {
  using K = Widget::Kind;
  return w.clicked || w.elementClicked || w.swallows || w.kind == K::Button || w.kind == K::Check || w.kind == K::Edit;
}
/// The front-most widget at this place that takes touches. What lies outside a list's own place is not there.
Widget* Screen::hit(Widget& w, float x, float y) {
  // Enabled is not asked, so a disabled button still stops the touch from reaching what lies
  // behind it.
  if (!w.visible) return nullptr;
  const bool inside = w.getWorldRect().has(x, y);
  if (w.clips && !inside) return nullptr;
  // Later children come first and the widget itself last; a child may be hit outside its parent
  // unless the parent clips.
  for (size_t i = w.children.size(); i-- > 0;)
    if (Widget* front = hit(*w.children[i], x, y)) return front;
  return inside && takesTouch(w) ? &w : nullptr;
}
Widget* Screen::scrollerAt(Widget* w) {
  while (w && (!w->scrolling || w->scrolling->locked)) w = w->parent;
  return w;
}
static Widget* listAt(Widget& w, float x, float y) {
  if (!w.visible || (w.clips && !w.getWorldRect().has(x, y))) return nullptr;
  for (size_t i = w.children.size(); i-- > 0;)
    if (Widget* inner = listAt(*w.children[i], x, y)) return inner;
  return w.scrolling && !w.scrolling->locked ? &w : nullptr;
}

/// Buttons and the like answer a finger with a little life.
void Screen::press(Widget* w, bool down) {
  using K = Widget::Kind;
  if (!w || !w->enabled || w->getIntParam("scale_disabled") || (w->kind != K::Button && w->kind != K::Check && w->kind != K::Picture))
    return;
  if (down)
    w->runAction(Action::scaleTo(0.1, 1.1));
  else
    w->runAction(Action::sequence({Action::scaleTo(0.1, 0.9), Action::scaleTo(0.1, 1)}));
}
void Screen::touchBegan(float x, float y) {
  touchX = lastX = x, touchY = lastY = y;
  dragging = false;
  pressed = widgetAt(x, y);
  dragged = pressed ? scrollerAt(pressed) : listAt(*root, x, y);
  press(pressed, true);
}
void Screen::touchMoved(float x, float y) {
  constexpr float slack = 8;  // a finger trembles
  // Both directions add up: 5 across and 4 down make 9 and start a drag. Pressed is let go, so the
  // end of a drag is no click.
  if (std::abs(x - touchX) + std::abs(y - touchY) > slack && dragged && !dragging) {
    dragging = true;
    press(std::exchange(pressed, nullptr), false);
  }
  if (dragging && dragged) {
    // Counted from the last event, not from the start: after a touch at 100, moves to 95 and then
    // 90 scroll by 5 in all.
    const float by = dragged->scrolling->across ? lastX - x : lastY - y;
    dragged->scrollTo(dragged->scrolling->offset + by);
  }
  lastX = x, lastY = y;
}
void Screen::touchEnded(float x, float y) {
  Widget* w = std::exchange(pressed, nullptr);
  dragged = nullptr;
  press(w, false);
  if (!w || dragging || !w->enabled || !w->getWorldRect().has(x, y)) return;
  // A touch that hit no widget has returned by now and leaves the edit box chosen; a click on
  // another widget ends the typing.
  edited = w->kind == Widget::Kind::Edit ? w : nullptr;
  if (edited) SDL_StartTextInput();
  if (w->kind == Widget::Kind::Check) w->checked = !w->checked;
  if (w->elementClicked) {
    const Rect r = w->getWorldRect();
    // A touched run answers alone: neither clickedWidget nor clicked is called after it.
    for (auto& run : w->getTextBlock().runs)
      if (run.touch && Rect{r.x + run.x, r.y + run.y, run.width, run.height}.has(x, y)) return w->elementClicked(std::string(run.value));
  }
  if (clickedWidget) clickedWidget(*w);
  if (const auto fn = w->clicked) fn();  // a copy: the click may replace it or its widget
}
void Screen::wheel(float x, float y, float steps) {
  // A positive step moves towards the start: from offset 200 one step leads to 140, and scrollTo
  // stops at 0.
  if (Widget* list = listAt(*root, x, y)) list->scrollTo(list->scrolling->offset - steps * 60);
}
void Screen::type(const std::string& letters) {
  if (!edited) return;
  edited->text = *edited->text + letters;
  if (edited->edited) edited->edited(*edited->text);
}
void Screen::eraseLetter() {
  if (!edited || edited->text->empty()) return;
  // A UTF-8 letter may take several bytes: of 61 C3 A9 the loop drops A9, a continuation byte, and
  // the line after it drops C3, leaving 61.
  std::string t = *edited->text;
  while (!t.empty() && (std::uint8_t(t.back()) & 0xC0) == 0x80) t.pop_back();
  if (!t.empty()) t.pop_back();
  edited->text = t;
  if (edited->edited) edited->edited(t);
}

std::string Screen::click(Widget& w) {
  arrange(*root);
  if (!w.isShown()) return "is hidden";
  for (const Widget* p = &w; p; p = p->parent)
    if (!p->enabled) return "is disabled";
  for (Widget* p = w.parent; p; p = p->parent) {  // a player would scroll to it
    if (!p->scrolling) continue;
    const Rect inner = w.getWorldRect(), outer = p->getWorldRect();
    // Scrolls only if the widget's middle is above or below the list, and brings top to top: tops
    // at 500 and 100 add 400 to the offset, within scrollTo's limits.
    if (!p->scrolling->across && !outer.has(outer.x, inner.y + inner.height / 2)) p->scrollTo(p->scrolling->offset + inner.y - outer.y);
  }
  const Rect r = w.getWorldRect();
  const float x = r.x + r.width / 2, y = r.y + r.height / 2;
  Widget* at = widgetAt(x, y);
  if (!at) return takesTouch(w) ? "is outside the screen" : "takes no touch";
  const auto below = [](Widget* inner, const Widget& outer) {
    while (inner && inner != &outer) inner = inner->parent;
    return inner != nullptr;
  };
  // Something inside the widget or around it may take the touch for it, as a button does for its
  // label.
  if (!below(at, w) && !below(&w, *at)) return text("is covered by %s", at->name);
  touchBegan(x, y);
  touchEnded(x, y);
  return "";
}

bool Screen::takeEvents() {
  if (output == Output::None) return true;
  bool open = true;
  for (SDL_Event e; SDL_PollEvent(&e);) switch (e.type) {
      case SDL_QUIT: open = false; break;
      case SDL_MOUSEBUTTONDOWN: touchBegan(float(e.button.x), float(e.button.y)); break;
      case SDL_MOUSEMOTION:
        if (e.motion.state) touchMoved(float(e.motion.x), float(e.motion.y));
        break;
      case SDL_MOUSEBUTTONUP: touchEnded(float(e.button.x), float(e.button.y)); break;
      case SDL_MOUSEWHEEL: wheel(float(e.wheel.mouseX), float(e.wheel.mouseY), float(e.wheel.y)); break;
      case SDL_TEXTINPUT: type(e.text.text); break;
      case SDL_KEYDOWN:
        // Backspace falls through, so keyChanged hears of it too.
        if (e.key.keysym.sym == SDLK_BACKSPACE) eraseLetter();
        [[fallthrough]];
      case SDL_KEYUP:
        if (keyChanged) keyChanged(e.key.keysym.sym, e.type == SDL_KEYDOWN);
        break;
      case SDL_WINDOWEVENT:
        if (e.window.event == SDL_WINDOWEVENT_EXPOSED) changed = true;
        if (e.window.event == SDL_WINDOWEVENT_MINIMIZED && hiddenChanged) hiddenChanged(true);
        if (e.window.event == SDL_WINDOWEVENT_RESTORED && hiddenChanged) hiddenChanged(false);
        break;
      default: break;
    }
  return open;
}

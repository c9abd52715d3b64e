#include "platform/widget/screen.h"

#include <SDL.h>

#include "platform/draw/canvas.h"
#include "platform/draw/pictures.h"
#include "platform/os/clipboard.h"
#include "platform/os/resourceloader.h"
#include "platform/widget/painter.h"

void somethingChanged() {
  if (auto* screen = maybe<Screen>()) screen->change();
}

void callWidget(const Widget& w, std::string_view event, const std::function<void()>& handler) {
  const auto* screen = maybe<Screen>();
  if (screen && screen->calledWidget)
    screen->calledWidget(w, event, handler);
  else
    handler();
}

Screen::Screen(Output output, int width, int height)
    : output(output), width(width), height(height), root(std::make_unique<Widget>(Widget::Kind::Panel, "root")), touches(*root) {
  root->setSize(float(width), float(height));
  touches.clicked = [this](Widget& w, const Touches::Click& callback) {
    if (clickedWidget) return clickedWidget(w, callback);  // the game handles all clicks, and runs the callback of the widget
    if (callback) callback();
  };
  if (output == Output::Window) {
    getCanvas();  // opens the window
    the<Pictures>().worksInBackground = true;
  }
}
Screen::~Screen() {
  buried.clear();
  root->destroyChildren();  // only buries them
  buried.clear();
  root.reset();  // now, as widgets need `touches` when they are destroyed
}
Canvas& Screen::getCanvas() {
  if (!canvas) canvas = std::make_unique<Canvas>(width, height, output == Output::Window);
  return *canvas;
}

void Screen::animateWidgets(double delta) {
  movingNow.assign(moving.begin(), moving.end());
  for (Widget* w : movingNow)
    if (moving.contains(w) && !w->animate(delta)) moving.erase(w);
}
void Screen::fillLater(Widget& w) {
  if (std::ranges::find(unfilled, &w) == unfilled.end()) unfilled.push_back(&w);
  changed = true;
}
/// Adds the children that were left to fillLater(), for all visible widgets. This comes before anything gets its place: new widgets may
/// change their neighbours, and may themselves be filled later.
void Screen::fillShown() {
  const auto isSeen = [this](const Widget* w) {
    while (w->visible && w->parent) w = w->parent;
    return w == root.get();
  };
  for (size_t i = 0; i < unfilled.size();) {
    Widget* const w = unfilled[i];
    const bool mustWait = !w->isFilled() && !isSeen(w);  // a widget that was filled in the meantime only leaves the list
    if (mustWait) {
      ++i;
      continue;
    }
    unfilled.erase(unfilled.begin() + i64(i));
    w->fill();
  }
}
/// While the player changes the window's size, its picture is stretched. Afterwards all pictures are made anew for that size, and shown
/// once they are complete.
void Screen::fitWindow(double delta) {
  constexpr double longest = 1;  // seconds: no stretched picture stays longer than that
  constexpr double quiet = 0.1;  // seconds without loading, after which all pictures are there
  const bool wasChanging = untilResized > 0;
  if (wasChanging) untilResized -= delta;
  const bool hasJustGotItsSize = wasChanging && untilResized <= 0;
  if (hasJustGotItsSize) {
    getCanvas().hold(true);  // the window keeps its old picture, stretched, while the new one is drawn
    getCanvas().fitToWindow();
    stretchedFor = completeFor = 0;
    changed = true;
  } else if (getCanvas().isHeld()) {
    stretchedFor += delta;
    completeFor = the<ResourceLoader>().isBusy() ? 0 : completeFor + delta;
    if (stretchedFor < longest && completeFor < quiet) return;
    getCanvas().hold(false);
  }
}
void Screen::frame(double delta) {
  age += delta;
  if (output == Output::Window) fitWindow(delta);
  if (touches.isBusy()) {
    fillShown();
    touches.passTime(delta);
  }
  if (!moving.empty()) animateWidgets(delta);
  if (changed) {
    fillShown();
    arrange(*root);
    if (output == Output::Window && !hidden) draw();
    changed = false;
  }
  buried.clear();  // widgets that were removed in this frame, perhaps by callbacks of their own
}
void Screen::draw() { drawWidgets(getCanvas(), *root); }
bool Screen::savePicture(const std::string& file, Widget* only) {
  fillShown();
  arrange(*root);
  const bool usual = std::exchange(the<Pictures>().worksInBackground, false);  // the saved picture must show all pictures
  draw();
  the<Pictures>().worksInBackground = usual;
  const Rect all{0, 0, float(width), float(height)};
  return getCanvas().save(file, only ? only->getWorldRect() & all : all);
}
/// Forgets which pictures were missing: the next frame looks for their files again.
void Screen::findNewPictures() {
  the<Pictures>().forget();
  if (canvas) canvas->forgetMissing();
  changed = true;
}
void Screen::reloadPictures() {
  the<Pictures>().forget();
  if (canvas) canvas->forget();
  changed = true;
}
void Screen::forget(Widget& w) {
  moving.erase(&w);
  std::erase(unfilled, &w);
  touches.forget(w);
  editor.forget(w);
}

/// Lets the player write in the edit box that they touch. A double click marks its text, as does the first touch on a number. Any other
/// touch places the caret.
static void touchText(Editor& editor, Widget& box, float x, bool isQuick) {
  const bool isOpen = editor.getBox() == &box;
  const bool opensNumber = !isOpen && box.editing->digits;
  editor.begin(&box);
  if (opensNumber) return;  // begin() has marked the whole number
  if (isOpen && isQuick) return editor.press(Editor::Key::All);
  editor.placeCaret((x - box.getWorldRect().x) * box.width / box.getWorldRect().width);
}
void Screen::touchBegan(float x, float y, int finger) {
  constexpr double quick = 0.35;  // seconds between the touches of a double click
  usedAt = age;
  Widget* const w = widgetAt(x, y);
  const bool isQuick = age - std::exchange(touchedAt, age) < quick;
  if (w && w->kind == Widget::Kind::Edit && w->isUsable()) {
    if (!SDL_IsTextInputActive()) inputBox = nullptr;  // the player has closed the phone's keyboard: callInputMethod() shows it again
    touchText(editor, *w, x, isQuick);
  } else {
    editor.begin(nullptr);  // the player has finished writing
  }
  touches.began(finger, x, y);
}
/// Only the left button counts as a touch: the others never buy, claim or close anything.
void Screen::mouse(MouseButton button, bool down, float x, float y) {
  if (button != MouseButton::Left) return;
  if (down)
    touchBegan(x, y);
  else
    touchEnded(x, y);
}
static void scrollInto(const Widget& w) {  // scrolls until a widget can be touched, as a player would do
  for (Widget* list = w.parent; list; list = list->parent) {
    if (!list->scrolling || list->scrolling->locked) continue;
    list->scrolling->speed = 0;
    const bool across = list->scrolling->across;
    const Rect inner = w.getWorldRect();
    const Rect outer = list->getWorldRect();
    const bool isInSight = across ? outer.has(inner.x + inner.width / 2, outer.y) : outer.has(outer.x, inner.y + inner.height / 2);
    const float fromBeginning = across ? inner.x - outer.x : inner.y - outer.y;
    if (!isInSight) list->scrollTo(list->scrolling->offset + fromBeginning);
  }
}
/// Touches the middle of a widget, as keys do for the player. Returns why that isn't possible, or an empty text.
std::string Screen::click(Widget& w) {
  fillShown();
  arrange(*root);
  if (!w.isShown()) return "is hidden";
  if (!w.isUsable()) return "is disabled";
  scrollInto(w);
  const Rect r = w.getWorldRect();
  const float x = r.x + r.width / 2;
  const float y = r.y + r.height / 2;
  const Widget* const at = widgetAt(x, y);
  if (!at) return takesTouch(w) ? "is outside the screen" : "doesn't react to touches";
  if (!at->isWithin(w) && !w.isWithin(*at)) return text("is covered by %s", at->name);
  constexpr int ofKeys = -1;  // keys count as a finger of their own, since the mouse may be held down at the same time
  touches.forgetLast();       // a touch that follows another one too quickly would be ignored
  touchBegan(x, y, ofKeys);
  touchEnded(x, y, ofKeys);
  return "";
}

static std::optional<Editor::Key> editorKey(int key) {
  switch (key) {
    case SDLK_BACKSPACE: return Editor::Key::Back;
    case SDLK_DELETE: return Editor::Key::Delete;
    case SDLK_LEFT: return Editor::Key::Left;
    case SDLK_RIGHT: return Editor::Key::Right;
    case SDLK_HOME: return Editor::Key::First;
    case SDLK_END: return Editor::Key::Last;
    case SDLK_RETURN:
    case SDLK_ESCAPE: return Editor::Key::Done;
    default: return {};
  }
}
static void copy(Editor& editor, bool cuts) {
  const std::string chosen = editor.getChosen();
  if (chosen.empty() || !Clipboard::write(chosen)) return;
  if (cuts) editor.press(Editor::Key::Delete);
}
/// Gives a key to the edit box that is being written in; false if others have to get it. The box takes all keys, but Enter also presses a
/// button beside it. While an input method is in use, it alone gets the keys.
static bool editWith(Editor& editor, int key, bool control) {
  if (!editor.isOpen()) return false;
  if (!editor.getComposed().empty()) return true;
  if (control && key == SDLK_v) editor.type(Clipboard::read());
  if (control && (key == SDLK_c || key == SDLK_x)) copy(editor, key == SDLK_x);
  if (control && key == SDLK_a) editor.press(Editor::Key::All);
  if (const auto edits = editorKey(key)) editor.press(*edits);
  return key != enterKey;
}
static int meaningOf(int key) {
  if (key == SDLK_KP_ENTER) return enterKey;
  return key == SDLK_AC_BACK ? escapeKey : key;
}
void Screen::takeKey(const SDL_KeyboardEvent& e) {
  usedAt = age;
  const int key = meaningOf(e.keysym.sym);
  const bool down = e.type == SDL_KEYDOWN;
  const bool switchesFullScreen = down && key == enterKey && e.keysym.mod & KMOD_ALT;
  if (switchesFullScreen && !e.repeat) getCanvas().switchFullScreen();
  const bool isForScreen = switchesFullScreen || (down && editWith(editor, key, e.keysym.mod & KMOD_CTRL));
  if (isForScreen) usedKeys.insert(key);  // until its release, which keyChanged doesn't get either
  if (!usedKeys.contains(key) && !e.repeat && keyChanged) keyChanged(key, down);
  if (!down) usedKeys.erase(key);
}
static void takeMouse(Screen& screen, const SDL_Event& e) {
  const bool moves = e.type == SDL_MOUSEMOTION;
  const bool isFinger = (moves ? e.motion.which : e.button.which) == SDL_TOUCH_MOUSEID;
  if (isFinger) return;  // takeFinger() gets it, too
  const auto [x, y] = moves ? screen.getCanvas().placeOf(e.motion.x, e.motion.y) : screen.getCanvas().placeOf(e.button.x, e.button.y);
  if (!moves) return screen.mouse(MouseButton(e.button.button), e.type == SDL_MOUSEBUTTONDOWN, x, y);
  if (e.motion.state) screen.touchMoved(x, y);
}
static void takeFinger(Screen& screen, const SDL_TouchFingerEvent& f) {
  const auto [x, y] = screen.getCanvas().placeOfShare(f.x, f.y);
  const int finger = int(f.fingerId) + 1;  // 0 is the mouse
  if (f.type == SDL_FINGERDOWN) return screen.touchBegan(x, y, finger);
  if (f.type == SDL_FINGERMOTION) return screen.touchMoved(x, y, finger);
  screen.touchEnded(x, y, finger);
}
/// Shows input methods, and a phone's keyboard, only while the player writes.
void Screen::callInputMethod() {
  const Widget* const box = editor.getBox();
  if (std::exchange(inputBox, box) == box) return;
  if (box)
    getCanvas().beginText(box->getWorldRect());
  else
    SDL_StopTextInput();
}
void Screen::setHidden(bool on) {
  if (std::exchange(hidden, on) == on) return;
  changed = true;
  if (hiddenChanged) hiddenChanged(on);
}
/// Returns whether the window has to be drawn anew at once.
bool Screen::takeWindowEvent(const SDL_WindowEvent& e) {
  switch (e.event) {
    case SDL_WINDOWEVENT_SIZE_CHANGED:
      untilResized = 0.3;  // seconds; if the size doesn't change again until then, fitWindow() takes it as final
      if (windowResized) windowResized();
      return true;
    case SDL_WINDOWEVENT_EXPOSED: return true;
    case SDL_WINDOWEVENT_FOCUS_LOST:  // an input method may end, or a button be released, without another event
      editor.compose("");
      touches.letGo();
      return false;
    case SDL_WINDOWEVENT_MINIMIZED:
      getCanvas().forgetUnseen();  // while the player is away, a phone ends the programs that hold most memory
      setHidden(true);
      return false;
    case SDL_WINDOWEVENT_RESTORED: setHidden(false); return false;
    default: return false;
  }
}
bool Screen::takeEvents() {
  if (output == Output::None) return true;
  callInputMethod();
  bool open = true, uncovered = false;
  for (SDL_Event e; SDL_PollEvent(&e);) switch (e.type) {
      case SDL_QUIT: open = false; break;
      case SDL_MOUSEBUTTONDOWN:
      case SDL_MOUSEMOTION:
      case SDL_MOUSEBUTTONUP: takeMouse(*this, e); break;
      case SDL_FINGERDOWN:
      case SDL_FINGERMOTION:
      case SDL_FINGERUP: takeFinger(*this, e.tfinger); break;
      case SDL_MOUSEWHEEL: {
        const auto [x, y] = getCanvas().placeOf(e.wheel.mouseX, e.wheel.mouseY);
        if (e.wheel.y) wheel(x, y, float(e.wheel.y));  // 0 comes from touchpads, for moves to the side or of less than a step
        break;
      }
      case SDL_TEXTINPUT: editor.type(e.text.text); break;
      case SDL_TEXTEDITING: editor.compose(e.edit.text); break;
      case SDL_TEXTEDITING_EXT:  // like SDL_TEXTEDITING, for long texts
        editor.compose(e.editExt.text);
        SDL_free(e.editExt.text);
        break;
      case SDL_KEYDOWN:
      case SDL_KEYUP: takeKey(e.key); break;
      case SDL_APP_LOWMEMORY: getCanvas().forgetUnseen(); break;
      case SDL_RENDER_TARGETS_RESET:
      case SDL_RENDER_DEVICE_RESET:
        getCanvas().reopenRenderer();
        changed = true;
        break;
      case SDL_WINDOWEVENT:
        if (takeWindowEvent(e.window)) uncovered = true;
        break;
      default: break;
    }
  if (uncovered) getCanvas().present();
  return open;
}

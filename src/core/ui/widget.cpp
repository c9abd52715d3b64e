#include "core/ui/widget.h"

#include "core/ask/gates.h"
#include "core/data/settings.h"
#include "core/run/game.h"
#include "core/run/process.h"
#include "core/run/profiler.h"
#include "platform/draw/canvas.h"
#include "platform/draw/font.h"
#include "platform/draw/pictures.h"
#include "platform/os/audio.h"
#include "platform/os/device.h"
#include "platform/os/userdefaults.h"
#include "platform/widget/screen.h"

// What UserDefaults keep of the window.
static constexpr std::string_view windowWidth = "window_width", windowHeight = "window_height", isWindowFull = "window_full";

static void keepWindow(const Canvas& canvas) {
  auto& kept = the<UserDefaults>();
  kept.setBool(isWindowFull, canvas.isFullScreen());
  if (const auto size = canvas.getSizeToRemember()) {
    kept.setInteger(windowWidth, size->first);
    kept.setInteger(windowHeight, size->second);
  }
}
/// Gives the window the size that the settings state. If they state none, it comes back as the player left it, or fits the display.
static void restoreSize(Canvas& canvas) {
  constexpr i64 usualWidth = 1280, usualHeight = 720;
  const auto& config = the<Config>();
  if (config.width || config.height)
    return canvas.setWindowSize(int(config.width.value_or(usualWidth)), int(config.height.value_or(usualHeight)));
  const int width = int(the<UserDefaults>().getInteger(windowWidth));
  const int height = int(the<UserDefaults>().getInteger(windowHeight));
  const bool isKept = width > 0 && height > 0;
  if (isKept && canvas.hasRoomFor(width, height)) return canvas.setWindowSize(width, height);
  canvas.fitDisplay();
}
/// On a phone the window always fills the screen: if asked for another size, SDL would believe that it has this size, and look for touches
/// in the wrong places.
static void restoreWindow(Screen& screen) {
  auto& canvas = screen.getCanvas();
  if (the<Device>().isPhone()) {
    canvas.showWindow();
    canvas.switchFullScreen();
    return;
  }
  restoreSize(canvas);
  canvas.showWindow();
  if (the<UserDefaults>().getBool(isWindowFull)) canvas.switchFullScreen();
  screen.windowResized = [&canvas] { keepWindow(canvas); };
}

// ---- what the screen reports ----

static void onWidgetEvent(const Widget& w, std::string_view event, const std::function<void()>& handler) {
  const std::string name = w.name + " ";  // a copy, since the handler may remove the widget
  const Profiler::Span span(name, event);
  handler();
}
static void onClick(Widget& w, const Touches::Click& action) {
  const std::string name(w.name);  // a copy, since the click may remove the widget
  const Profiler::Span span(name, " Clicked");
  if (const i64 help = w.getIntParam("help")) ask(Ask::showHelp{help});
  dispatch(Event::ClickWidget{&w});
  if (action) action();
  dispatch(Event::ClickedWidget{});
}
static void onKey(int key, bool down) {
  if (down)
    dispatch(Event::KeyPressed{key});
  else
    dispatch(Event::KeyReleased{key});
}
static void onHidden(bool hidden) {
  the<AudioPlayerManager>().muted = hidden;
  if (!the<Device>().isPhone()) return;  // on a computer the game goes on: the character hunts
  if (hidden)
    the<Game>().applicationDidEnterBackground();
  else
    the<Game>().applicationWillEnterForeground();
}
static constexpr int orderOfCreation = 20;
static const Service<Screen> screen{Life::Process, orderOfCreation, [](Run& process) {
                                      process.add<Fonts>();
                                      process.add<Pictures>();
                                      const bool hasWindow = the<Setup>().screen;
                                      auto& s = process.add<Screen>(hasWindow ? Screen::Output::Window : Screen::Output::None);
                                      s.clickedWidget = onClick;
                                      s.calledWidget = onWidgetEvent;
                                      s.keyChanged = onKey;
                                      if (hasWindow) restoreWindow(s);
                                      s.hiddenChanged = onHidden;
                                    }};
static const FrameStep input{FrameStep::Input, "input", [](double) {
                               if (!the<Screen>().takeEvents()) the<Game>().quit();
                             }};
static const FrameStep draw{FrameStep::Draw, "draw", [](double delta) { the<Screen>().frame(delta); }};

static i64 countNamed(const Widget& root, std::string_view name) {
  i64 count = 0;
  for (auto& child : root.children) count += (child->name == name) + countNamed(*child, name);
  return count;
}
/// The widget of that name. One right below the root goes before those in its panels. If there are several, the first is taken, and an
/// error says so: another one may be meant.
static Widget& onlyChild(Widget& root, std::string_view name) {
  Widget& found = root.child(name);
  const bool isNear = found.parent == &root;
  const i64 namesakes = isNear ? std::ranges::count(root.children, name, &Widget::name) : countNamed(root, name);
  if (namesakes > 1)
    report("view", Error(text("%s: several widgets are called \"%s\"%s. Rename them, or bind each by its panel: struct { W %s; } PANEL;",
                              root.layout, name, root.name.empty() ? "" : " below " + root.name, name)));
  return found;
}
static void bindNumbered(std::span<W> widgets, std::string_view name, Widget& root) {  // name1, name2, ...
  for (size_t i = 0; i < widgets.size(); ++i) widgets[i].widget = &onlyChild(root, text("%s%s", name, i + 1));
}
void bindWidgets(void* ui, reflect::Fields fields, Widget& root) {
  const auto named = [&](auto& field) -> Widget& { return field.name == "self" ? root : onlyChild(root, field.name); };
  for (auto& f : fields)  // lists first: they take out their sample rows, whose widgets may have the names of the page's own
    if (f.kind == reflect::Kind::Rows) reflect::at<RowsBase>(ui, f).attach(named(f));
  for (auto& f : fields) {
    if (f.kind == reflect::Kind::Numbered)
      bindNumbered({&reflect::at<W>(ui, f), f.size / sizeof(W)}, f.name, root);
    else if (f.kind == reflect::Kind::Widget)
      reflect::at<W>(ui, f).widget = &named(f);
    else if (f.kind != reflect::Kind::Rows)
      bindWidgets(static_cast<char*>(ui) + f.offset, f.inner, named(f));
  }
}

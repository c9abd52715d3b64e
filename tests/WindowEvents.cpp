#include <SDL.h>
#include <dlfcn.h>
#include <gtest/gtest.h>

#include "core/run/game.h"
#include "core/run/process.h"
#include "localserver/temporaryfolder.h"
#include "platform/draw/canvas.h"
#include "platform/os/device.h"
#include "platform/os/userdefaults.h"
#include "platform/widget/screen.h"
#include "systemevents.h"

static bool isCovered = false, waitsForDisplay = true;
static int waits = 0;
/// These two functions replace SDL's. They act like a desktop that shows only one picture a second of a covered window.
extern "C" void SDL_RenderPresent(SDL_Renderer* renderer) {
  static const auto own = reinterpret_cast<decltype(&SDL_RenderPresent)>(::dlsym(RTLD_NEXT, "SDL_RenderPresent"));
  if (isCovered && waitsForDisplay) {
    SDL_Delay(1000);
    ++waits;
  }
  own(renderer);
}
extern "C" int SDL_RenderSetVSync(SDL_Renderer* renderer, int on) {
  static const auto own = reinterpret_cast<decltype(&SDL_RenderSetVSync)>(::dlsym(RTLD_NEXT, "SDL_RenderSetVSync"));
  waitsForDisplay = on;
  return own(renderer, on);
}

/// A real but invisible window, which receives events as from the system.
struct WindowEvents : testing::TestWithParam<bool> {
  const TemporaryFolder folder;
  ::Run process;
  Screen* screen = nullptr;
  Widget* button = nullptr;
  int clicks = 0;
  WindowEvents() {
    ::setenv("SDL_VIDEODRIVER", "dummy", 1);
    if (GetParam()) ::setenv("SDL_RENDER_DRIVER", "software", 1);
    openProcess(process, {.writable = folder.path, .screen = true, .clock = Clock::Kind::Stepped, .log = Log::Silent});
    screen = &the<Screen>();
    screen->clickedWidget = {};  // there is no game yet
    screen->getCanvas().setWindowSize(1280, 720);
    button = &screen->getRoot().add(std::make_unique<Widget>(Widget::Kind::Button));
    button->setPosition(600, 300);
    button->setSize(80, 40);
    button->clicked = [this] { ++clicks; };
    screen->frame(0.05);
    hear({});  // the system reports that the last test's window has closed and this one has opened
  }
  ~WindowEvents() override { ::unsetenv("SDL_RENDER_DRIVER"); }
  bool hear(std::initializer_list<SDL_Event> events) {
    for (auto& e : events) tellWindow(e);
    return screen->takeEvents();
  }
  static SDL_Window* window() {
    Uint32 id = 1;
    while (!SDL_GetWindowFromID(id)) ++id;
    return SDL_GetWindowFromID(id);
  }
  static SDL_Event mouse(Uint32 type, int x, int y, Uint8 which = SDL_BUTTON_LEFT) {
    SDL_Event e{};
    e.type = type;
    e.button.button = which;
    e.button.x = x;
    e.button.y = y;
    return e;
  }
  static SDL_Event finger(Uint32 type, float x, float y, SDL_FingerID id = 0) {
    SDL_Event e{};
    e.type = type;
    e.tfinger.fingerId = id;
    e.tfinger.x = x;
    e.tfinger.y = y;
    return e;
  }
  int clicksOf(std::initializer_list<SDL_Event> events) {
    const int before = clicks;
    hear(events);
    return clicks - before;
  }
};
INSTANTIATE_TEST_SUITE_P(DrawnByACard, WindowEvents, testing::Bool());

TEST_P(WindowEvents, fingerAndMousePressWhenTheyAreLifted) {
  EXPECT_EQ(clicksOf({mouse(SDL_MOUSEBUTTONDOWN, 640, 320)}), 0);
  EXPECT_EQ(clicksOf({mouse(SDL_MOUSEBUTTONUP, 640, 320)}), 1);
  for (Uint8 other : {SDL_BUTTON_MIDDLE, SDL_BUTTON_RIGHT})
    EXPECT_EQ(clicksOf({mouse(SDL_MOUSEBUTTONDOWN, 640, 320, other), mouse(SDL_MOUSEBUTTONUP, 640, 320, other)}), 0);
  for (SDL_FingerID id : {0, 1}) {
    EXPECT_EQ(clicksOf({finger(SDL_FINGERDOWN, 0.5f, 0.45f, id)}), 0);
    EXPECT_EQ(clicksOf({finger(SDL_FINGERUP, 0.5f, 0.45f, id)}), 1);
  }
  SDL_Event quit{};
  quit.type = SDL_QUIT;
  EXPECT_FALSE(hear({quit}));
}
/// A minimised window doesn't learn that the mouse button was released. A held button would repeat for ever.
TEST_P(WindowEvents, aHeldButtonStopsWhenThePlayerLeaves) {
  button->repeats = true;
  hear({mouse(SDL_MOUSEBUTTONDOWN, 640, 320)});
  for (int i = 0; i < 20; ++i) screen->frame(0.05);
  const int held = clicks;
  EXPECT_GT(held, 0);
  SDL_Event left{};
  left.type = SDL_WINDOWEVENT;
  left.window.event = SDL_WINDOWEVENT_FOCUS_LOST;
  hear({left});
  for (int i = 0; i < 20; ++i) screen->frame(0.05);
  EXPECT_EQ(clicks, held);
}
/// A phone's keyboard covers half of the screen, so players close it to see the rest. The next touch on the edit box must bring it back.
TEST_P(WindowEvents, aTouchOnAnEditBoxOpensThePhonesKeyboardAgain) {
  Widget& box = screen->getRoot().add(std::make_unique<Widget>(Widget::Kind::Edit));
  box.editing.emplace();
  box.setSize(400, 50);
  const auto touchBox = [&] {
    hear({finger(SDL_FINGERDOWN, 0.1f, 0.03f), finger(SDL_FINGERUP, 0.1f, 0.03f)});
    hear({});
    return SDL_IsTextInputActive();
  };
  EXPECT_TRUE(touchBox());
  SDL_StopTextInput();  // SDL does this when the keyboard is closed
  hear({});
  EXPECT_FALSE(SDL_IsTextInputActive());
  EXPECT_TRUE(touchBox());
}
TEST_P(WindowEvents, aPhonesBackKeyIsEscape) {
  std::vector<int> heard;
  screen->keyChanged = [&](int key, bool) { heard.push_back(key); };
  SDL_Event e{};
  e.type = SDL_KEYUP;
  e.key.keysym.sym = SDLK_AC_BACK;
  hear({e});
  EXPECT_EQ(heard, std::vector{escapeKey});
}
TEST_P(WindowEvents, aPhoneShortOfMemoryDropsUnusedPictures) {
  Canvas& canvas = screen->getCanvas();
  const Canvas::Key picture{"any"};
  for (const bool isShort : {false, true}) {
    canvas.get(picture, [] { return SDL_CreateRGBSurfaceWithFormat(0, 8, 8, 32, SDL_PIXELFORMAT_ARGB8888); });
    screen->change();
    screen->frame(0.05);
    SDL_Event e{};
    e.type = SDL_APP_LOWMEMORY;
    if (isShort) hear({e});
    EXPECT_NE(canvas.has(picture), isShort);
  }
}
/// After hours in the background, a phone's graphics card may have lost all pictures. The renderer that drew them no longer works.
TEST_P(WindowEvents, aPhoneRedrawsAllLostPictures) {
  SDL_Renderer* const lost = SDL_GetRenderer(window());
  if (lost) SDL_RenderSetScale(lost, 0.001f, 0.001f);  // from now on, everything that it draws is invisible
  SDL_Event e{};
  e.type = SDL_RENDER_DEVICE_RESET;
  hear({e});
  screen->getRoot().background = rgb(0x00ff00);
  screen->frame(0.05);
  EXPECT_EQ(*static_cast<Uint32*>(SDL_GetWindowSurface(window())->pixels) & 0xffffff, 0x00ff00u);
}
TEST_P(WindowEvents, positionsAreRightInAWindowWithBars) {
  screen->getCanvas().setWindowSize(1280, 1440);  // with bars of 360 pixels above and below
  Widget& list = screen->getRoot().add(std::make_unique<Widget>(Widget::Kind::Scroll));
  list.scrolling = Scrolling{.content = 1000};
  list.setSize(100, 100);
  hear({});
  screen->frame(0.05);
  list.scrolling->content = 1000;
  EXPECT_EQ(clicksOf({mouse(SDL_MOUSEBUTTONDOWN, 640, 680), mouse(SDL_MOUSEBUTTONUP, 640, 680)}), 1);
  EXPECT_EQ(clicksOf({finger(SDL_FINGERDOWN, 0.5f, 680 / 1440.f), finger(SDL_FINGERUP, 0.5f, 680 / 1440.f)}), 1);
  SDL_Event wheel{};
  wheel.type = SDL_MOUSEWHEEL;
  wheel.wheel.y = -1;
  wheel.wheel.mouseX = 50;
  wheel.wheel.mouseY = 50;
  hear({wheel});
  EXPECT_EQ(list.scrolling->offset, 0);  // the mouse is on a bar
  wheel.wheel.mouseY = 410;
  hear({wheel});
  EXPECT_EQ(list.scrolling->offset, 60);
  list.scrolling->paged = true;
  wheel.wheel.x = -1;  // a touchpad with a sideways stroke
  wheel.wheel.y = 0;
  hear({wheel});
  EXPECT_EQ(list.scrolling->offset, 60);
}
/// While something else covers a window, the system forgets its picture. The client must show it again.
TEST_P(WindowEvents, anUncoveredWindowIsShownWithItsBars) {
  constexpr Uint32 white = 0xffffff, strange = 0x123456;
  screen->getRoot().background = rgb(white);
  screen->getCanvas().setWindowSize(1280, 1440);
  hear({});
  screen->frame(0.05);
  SDL_Surface* const shown = SDL_GetWindowSurface(window());
  SDL_FillRect(shown, nullptr, strange);
  SDL_Event uncovered{};
  uncovered.type = SDL_WINDOWEVENT;
  uncovered.window.event = SDL_WINDOWEVENT_EXPOSED;
  hear({uncovered});
  const auto colourAt = [&](int y) { return static_cast<Uint32*>(shown->pixels)[y * shown->pitch / 4] & white; };
  for (Uint32 colour : {white, 0x00ff00u}) {
    EXPECT_EQ(colourAt(720), colour);
    for (int bar : {0, 359, 1080, 1439}) EXPECT_EQ(colourAt(bar), 0u) << bar;
    screen->getRoot().background = rgb(0x00ff00);  // the next frame must be shown, too
    screen->frame(0.05);
  }
}
TEST_P(WindowEvents, theGameContinuesBehindAnotherWindow) {
  isCovered = true;
  for (int i = 0; i < 5; ++i) {
    screen->getRoot().background = rgb(i);
    screen->frame(0.05);
  }
  isCovered = false;
  EXPECT_LE(waits, 2);
}
/// On a desktop, players let their character hunt while they work, and must see the current state when they return. On a phone, the game
/// stops while the player is in another app.
TEST_P(WindowEvents, onADesktopAMinimisedGameContinues) {
  the<Game>().bootReady();
  Widget& corner = screen->getRoot().add(std::make_unique<Widget>(Widget::Kind::Panel));
  corner.setSize(10, 10);
  corner.setOrder(10000);
  const auto pass = [](double seconds) {
    the<Clock>().step(seconds);
    the<Game>().frame();
  };
  for (int i = 0; i < 3; ++i) pass(1);  // until the window has its size
  SDL_Event e{};
  e.type = SDL_WINDOWEVENT;
  for (const auto platform : {Device::Linux, Device::Android}) {
    the<Device>().platform = platform;
    e.window.event = SDL_WINDOWEVENT_MINIMIZED;
    hear({e});
    corner.background = rgb(0x00ff00 + platform);
    const double left = gameTime();
    pass(1);
    EXPECT_NEAR(gameTime() - left, the<Device>().isPhone() ? 0 : 1, 1e-6);
    e.window.event = SDL_WINDOWEVENT_RESTORED;
    hear({e});
    pass(0.05);
    const SDL_Surface* const shown = SDL_GetWindowSurface(window());
    EXPECT_EQ(static_cast<Uint32*>(shown->pixels)[0] & 0xffffff, 0x00ff00u + platform);
  }
}
/// While players enlarge the window, it must show the last picture, and then a sharp one in the new size.
TEST_P(WindowEvents, aResizedWindowIsRedrawnOnceItKeepsItsSize) {
  const Canvas& canvas = screen->getCanvas();
  for (int wide : {1600, 1920}) {
    SDL_SetWindowSize(window(), wide, wide * 9 / 16);
    hear({});
    screen->frame(0.2);
    EXPECT_EQ(canvas.getScale(), 1);
  }
  EXPECT_EQ(clicksOf({mouse(SDL_MOUSEBUTTONDOWN, 960, 480), mouse(SDL_MOUSEBUTTONUP, 960, 480)}), 1);
  screen->frame(0.2);
  EXPECT_EQ(canvas.getScale(), 1.5f);
  EXPECT_TRUE(canvas.isHeld());
  SDL_SetWindowSize(window(), 2560, 1440);  // the window becomes still larger before the picture in this size is shown
  hear({});
  screen->getRoot().background = rgb(0x00ff00);
  for (const double delta : {0.05, 0.3}) screen->frame(delta);
  EXPECT_EQ(canvas.getScale(), 2);
  for (int i = 0; i < 11; ++i) screen->frame(0.1);
  EXPECT_FALSE(canvas.isHeld());
}
/// If no display admits the client, as after "su" in another user's session, SDL would open an invisible window.
TEST(Window, opensOnlyWhereItIsVisible) {
  ::setenv("SDL_VIDEODRIVER", "offscreen", 1);
  SDL_Quit();  // otherwise SDL would keep the display of earlier tests
  EXPECT_THROW(Canvas(960, 540, true), Error);
  SDL_Quit();
  ::unsetenv("SDL_VIDEODRIVER");
}
TEST(Window, hasTheSizeInTheSettings) {
  ::setenv("SDL_VIDEODRIVER", "dummy", 1);
  ::setenv("CLIENT_width", "960", 1);
  ::setenv("CLIENT_height", "540", 1);
  const TemporaryFolder folder;
  ::Run process;
  openProcess(process, {.writable = folder.path, .screen = true, .clock = Clock::Kind::Stepped, .log = Log::Silent});
  for (auto name : {"CLIENT_width", "CLIENT_height"}) ::unsetenv(name);
  EXPECT_EQ(the<Screen>().getCanvas().getWindowSize(), std::pair(960, 540));
}
TEST(Window, shrinksToFitASmallerDisplay) {
  ::setenv("SDL_VIDEODRIVER", "dummy", 1);
  const TemporaryFolder folder;
  const auto open = [&](::Run& process) {
    openProcess(process, {.writable = folder.path, .screen = true, .clock = Clock::Kind::Stepped, .log = Log::Silent});
  };
  {
    ::Run before;
    open(before);
    the<UserDefaults>().setInteger("window_width", 5000);
    the<UserDefaults>().setInteger("window_height", 2800);
  }
  ::Run now;
  open(now);
  const auto size = the<Screen>().getCanvas().getWindowSize();
  ASSERT_TRUE(size);
  EXPECT_TRUE(the<Screen>().getCanvas().hasRoomFor(size->first, size->second)) << size->first;
}
TEST(Window, fillsAPhone) {
  ::setenv("SDL_VIDEODRIVER", "dummy", 1);
  struct Phone {};
  const Service<Phone> phone{Life::Process, 1, [](::Run&) { the<Device>().platform = Device::Android; }};
  const TemporaryFolder folder;
  ::Run process;
  openProcess(process, {.writable = folder.path, .screen = true, .clock = Clock::Kind::Stepped, .log = Log::Silent});
  EXPECT_TRUE(the<Screen>().getCanvas().isFullScreen());
}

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
  static const auto original = reinterpret_cast<decltype(&SDL_RenderPresent)>(::dlsym(RTLD_NEXT, "SDL_RenderPresent"));
  if (isCovered && waitsForDisplay) {
    SDL_Delay(1000);
    ++waits;
  }
  original(renderer);
}
extern "C" int SDL_RenderSetVSync(SDL_Renderer* renderer, int on) {
  static const auto original = reinterpret_cast<decltype(&SDL_RenderSetVSync)>(::dlsym(RTLD_NEXT, "SDL_RenderSetVSync"));
  waitsForDisplay = on;
  return original(renderer, on);
}

/// A real but invisible window, which receives events as from the system. The parameter says whether SDL draws as with a graphics card.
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
    receiveOwnEvents();  // the system reports that the last test's window has closed and this one has opened
  }
  ~WindowEvents() override { ::unsetenv("SDL_RENDER_DRIVER"); }
  /// Lets the client receive these events, and those of SDL itself. Returns false if the player has closed the window.
  bool receive(std::initializer_list<SDL_Event> events) {
    for (auto& e : events) sendToWindow(e);
    return screen->takeEvents();
  }
  /// Lets the client receive only SDL's own events, such as that the window has a new size.
  void receiveOwnEvents() { receive({}); }
  /// The window of this test. SDL gives it another number than those that earlier tests have closed.
  static SDL_Window* window() {
    Uint32 id = 1;
    while (!SDL_GetWindowFromID(id)) ++id;
    return SDL_GetWindowFromID(id);
  }
  static SDL_Event event(Uint32 type) {
    SDL_Event e{};
    e.type = type;
    return e;
  }
  static SDL_Event windowEvent(Uint8 what) {
    SDL_Event e = event(SDL_WINDOWEVENT);
    e.window.event = what;
    return e;
  }
  static SDL_Event mouse(Uint32 type, int x, int y, Uint8 which = SDL_BUTTON_LEFT) {
    SDL_Event e = event(type);
    e.button.button = which;
    e.button.x = x;
    e.button.y = y;
    return e;
  }
  static SDL_Event finger(Uint32 type, float x, float y, SDL_FingerID id = 0) {
    SDL_Event e = event(type);
    e.tfinger.fingerId = id;
    e.tfinger.x = x;
    e.tfinger.y = y;
    return e;
  }
  /// A turn of the mouse wheel, or a stroke on a touchpad. turns: above 0 to the right and up.
  static SDL_Event wheel(int turnsAcross, int turns, int mouseX, int mouseY) {
    SDL_Event e = event(SDL_MOUSEWHEEL);
    e.wheel.x = turnsAcross;
    e.wheel.y = turns;
    e.wheel.mouseX = mouseX;
    e.wheel.mouseY = mouseY;
    return e;
  }
  int clicksOf(std::initializer_list<SDL_Event> events) {
    const int before = clicks;
    receive(events);
    return clicks - before;
  }
  /// Adds a list in the upper left corner, which can be scrolled.
  Widget& addList() {
    Widget& list = screen->getRoot().add(std::make_unique<Widget>(Widget::Kind::Scroll));
    list.scrolling = Scrolling{.content = 1000};
    list.setSize(100, 100);
    receiveOwnEvents();
    screen->frame(0.05);
    list.scrolling->content = 1000;  // again, since the frame has measured the list, which is empty
    return list;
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
  EXPECT_FALSE(receive({event(SDL_QUIT)}));
}
/// A minimised window doesn't learn that the mouse button was released. A held button would repeat for ever.
TEST_P(WindowEvents, aHeldButtonStopsWhenThePlayerLeaves) {
  button->repeats = true;
  receive({mouse(SDL_MOUSEBUTTONDOWN, 640, 320)});
  for (int i = 0; i < 20; ++i) screen->frame(0.05);
  const int held = clicks;
  EXPECT_GT(held, 0);
  receive({windowEvent(SDL_WINDOWEVENT_FOCUS_LOST)});
  for (int i = 0; i < 20; ++i) screen->frame(0.05);
  EXPECT_EQ(clicks, held);
}
/// A phone's keyboard covers half of the screen, so players close it to see the rest. The next touch on the edit box must bring it back.
TEST_P(WindowEvents, aTouchOnAnEditBoxOpensThePhonesKeyboardAgain) {
  Widget& box = screen->getRoot().add(std::make_unique<Widget>(Widget::Kind::Edit));
  box.editing.emplace();
  box.setSize(400, 50);
  const auto touchBox = [&] {
    receive({finger(SDL_FINGERDOWN, 0.1f, 0.03f), finger(SDL_FINGERUP, 0.1f, 0.03f)});
    receiveOwnEvents();
    return SDL_IsTextInputActive();
  };
  EXPECT_TRUE(touchBox());
  SDL_StopTextInput();  // SDL does this when the keyboard is closed
  receiveOwnEvents();
  EXPECT_FALSE(SDL_IsTextInputActive());
  EXPECT_TRUE(touchBox());
}
TEST_P(WindowEvents, aPhonesBackKeyIsEscape) {
  std::vector<int> keys;
  screen->keyChanged = [&](int key, bool) { keys.push_back(key); };
  SDL_Event e = event(SDL_KEYUP);
  e.key.keysym.sym = SDLK_AC_BACK;
  receive({e});
  EXPECT_EQ(keys, std::vector{escapeKey});
}
TEST_P(WindowEvents, aPhoneShortOfMemoryDropsUnusedPictures) {
  Canvas& canvas = screen->getCanvas();
  const Canvas::Key picture{"any"};
  for (const bool isShort : {false, true}) {
    canvas.get(picture, [] { return SDL_CreateRGBSurfaceWithFormat(0, 8, 8, 32, SDL_PIXELFORMAT_ARGB8888); });
    screen->change();
    screen->frame(0.05);
    if (isShort) receive({event(SDL_APP_LOWMEMORY)});
    EXPECT_NE(canvas.has(picture), isShort);
  }
}
/// After hours in the background, a phone's graphics card may have lost all pictures. The renderer that drew them no longer works.
TEST_P(WindowEvents, aPhoneRedrawsAllLostPictures) {
  SDL_Renderer* const lost = SDL_GetRenderer(window());
  if (lost) SDL_RenderSetScale(lost, 0.001f, 0.001f);  // from now on, everything that it draws is invisible
  receive({event(SDL_RENDER_DEVICE_RESET)});
  screen->getRoot().background = rgb(0x00ff00);
  screen->frame(0.05);
  EXPECT_EQ(*static_cast<Uint32*>(SDL_GetWindowSurface(window())->pixels) & 0xffffff, 0x00ff00u);
}
TEST_P(WindowEvents, positionsAreRightInAWindowWithBars) {
  screen->getCanvas().setWindowSize(1280, 1440);  // with bars of 360 pixels above and below
  const Widget& list = addList();
  // the button is 360 pixels lower than in a window without bars
  EXPECT_EQ(clicksOf({mouse(SDL_MOUSEBUTTONDOWN, 640, 680), mouse(SDL_MOUSEBUTTONUP, 640, 680)}), 1);
  EXPECT_EQ(clicksOf({finger(SDL_FINGERDOWN, 0.5f, 680 / 1440.f), finger(SDL_FINGERUP, 0.5f, 680 / 1440.f)}), 1);
  receive({wheel(0, -1, 50, 50)});
  EXPECT_EQ(list.scrolling->offset, 0);  // the mouse is on a bar
  receive({wheel(0, -1, 50, 410)});
  EXPECT_EQ(list.scrolling->offset, 60);
}
TEST_P(WindowEvents, sidewaysStrokesOnATouchpadDoNotScroll) {
  Widget& list = addList();
  receive({wheel(0, -1, 50, 50)});
  EXPECT_EQ(list.scrolling->offset, 60);
  list.scrolling->paged = true;
  receive({wheel(-1, 0, 50, 50)});
  EXPECT_EQ(list.scrolling->offset, 60);
}
/// While something else covers a window, the system forgets its picture. The client must show it again.
TEST_P(WindowEvents, anUncoveredWindowIsShownWithItsBars) {
  constexpr Uint32 white = 0xffffff, green = 0x00ff00, strange = 0x123456, withoutAlpha = 0xffffff;
  screen->getRoot().background = rgb(white);
  screen->getCanvas().setWindowSize(1280, 1440);
  receiveOwnEvents();
  screen->frame(0.05);
  SDL_Surface* const shown = SDL_GetWindowSurface(window());
  SDL_FillRect(shown, nullptr, strange);
  receive({windowEvent(SDL_WINDOWEVENT_EXPOSED)});
  const auto colourAt = [&](int y) { return static_cast<Uint32*>(shown->pixels)[y * shown->pitch / 4] & withoutAlpha; };
  const auto expectPicture = [&](Uint32 colour) {
    EXPECT_EQ(colourAt(720), colour);
    for (int bar : {0, 359, 1080, 1439}) EXPECT_EQ(colourAt(bar), 0u) << bar;
  };
  expectPicture(white);
  screen->getRoot().background = rgb(green);
  screen->frame(0.05);
  expectPicture(green);
}
TEST_P(WindowEvents, theGameContinuesBehindAnotherWindow) {
  isCovered = true;
  for (int i = 0; i < 5; ++i) {
    screen->getRoot().background = rgb(i);
    screen->frame(0.05);
  }
  isCovered = false;
  EXPECT_LE(waits, 2);  // after two slow pictures, the game no longer waits for the desktop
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
  for (const auto platform : {Device::Linux, Device::Android}) {
    const Uint32 colour = 0x00ff00u + platform;  // another one on each platform
    the<Device>().platform = platform;
    receive({windowEvent(SDL_WINDOWEVENT_MINIMIZED)});
    corner.background = rgb(colour);
    const double before = gameTime();
    const double expected = platform == Device::Android ? 0 : 1;
    pass(1);
    EXPECT_NEAR(gameTime() - before, expected, 1e-6);
    receive({windowEvent(SDL_WINDOWEVENT_RESTORED)});
    pass(0.05);
    const SDL_Surface* const shown = SDL_GetWindowSurface(window());
    EXPECT_EQ(static_cast<Uint32*>(shown->pixels)[0] & 0xffffff, colour);
  }
}
/// While players enlarge the window, it must show the last picture, stretched, and then a sharp one in the new size. getScale() is the
/// scale in which the canvas draws: 1 for a width of 1280.
TEST_P(WindowEvents, aResizedWindowIsRedrawnOnceItKeepsItsSize) {
  const Canvas& canvas = screen->getCanvas();
  const auto setWidth = [this](int width) {
    SDL_SetWindowSize(window(), width, width * 9 / 16);
    receiveOwnEvents();
  };
  for (int width : {1600, 1920}) {
    setWidth(width);
    screen->frame(0.2);
    EXPECT_EQ(canvas.getScale(), 1);
  }
  // the button can be pressed where the stretched picture shows it
  EXPECT_EQ(clicksOf({mouse(SDL_MOUSEBUTTONDOWN, 960, 480), mouse(SDL_MOUSEBUTTONUP, 960, 480)}), 1);
  screen->frame(0.2);
  EXPECT_EQ(canvas.getScale(), 1920 / 1280.f);
  EXPECT_TRUE(canvas.isHeld()) << "the last picture must stay until the sharp one is complete";

  setWidth(2560);                                // before the sharp picture for the last width is shown
  screen->getRoot().background = rgb(0x00ff00);  // any change, so that a picture is drawn before the new size is taken
  for (const double delta : {0.05, 0.3}) screen->frame(delta);
  EXPECT_EQ(canvas.getScale(), 2560 / 1280);
  for (int i = 0; i < 11; ++i) screen->frame(0.1);
  EXPECT_FALSE(canvas.isHeld()) << "the sharp picture must be shown after a second at the latest";
}
/// If no display admits the client, as after "su" in another user's session, SDL would open an invisible window.
TEST(Window, opensOnlyWhereItIsVisible) {
  ::setenv("SDL_VIDEODRIVER", "offscreen", 1);
  SDL_Quit();  // otherwise SDL would keep the display of earlier tests
  constexpr bool hasWindow = true;
  EXPECT_THROW(Canvas(960, 540, hasWindow), Error);
  SDL_Quit();
  ::unsetenv("SDL_VIDEODRIVER");
}
/// The size in the settings comes before the one that the window had when the player last closed it, even if it is the default size.
TEST(Window, hasTheSizeInTheSettings) {
  ::setenv("SDL_VIDEODRIVER", "dummy", 1);
  const TemporaryFolder folder;
  const auto sizeWith = [&](const std::string& width, const std::string& height) {
    ::setenv("CLIENT_width", width.c_str(), 1);
    ::setenv("CLIENT_height", height.c_str(), 1);
    ::Run process;
    openProcess(process, {.writable = folder.path, .screen = true, .clock = Clock::Kind::Stepped, .log = Log::Silent});
    the<UserDefaults>().setInteger("window_width", 960);
    the<UserDefaults>().setInteger("window_height", 540);
    return the<Screen>().getCanvas().getSizeToRemember();
  };
  EXPECT_EQ(sizeWith("640", "360"), std::pair(640, 360));
  EXPECT_EQ(sizeWith("1280", "720"), std::pair(1280, 720));
  EXPECT_EQ(sizeWith("", ""), std::pair(960, 540));
  for (auto name : {"CLIENT_width", "CLIENT_height"}) ::unsetenv(name);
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
  const auto size = the<Screen>().getCanvas().getSizeToRemember();
  ASSERT_TRUE(size);
  EXPECT_TRUE(the<Screen>().getCanvas().hasRoomFor(size->first, size->second)) << size->first;
}
TEST(Window, fillsAPhone) {
  ::setenv("SDL_VIDEODRIVER", "dummy", 1);
  struct Phone {};  // a service that makes the device a phone before the window opens
  const Service<Phone> phone{Life::Process, 1, [](::Run&) { the<Device>().platform = Device::Android; }};
  const TemporaryFolder folder;
  ::Run process;
  openProcess(process, {.writable = folder.path, .screen = true, .clock = Clock::Kind::Stepped, .log = Log::Silent});
  EXPECT_TRUE(the<Screen>().getCanvas().isFullScreen());
}

#include <SDL.h>

#include "closeall.h"
#include "core/data/settings.h"
#include "core/run/process.h"
#include "core/sdk/sdkutil.h"
#include "core/ui/sample.h"
#include "localserver/temporaryfolder.h"
#include "platform/widget/layout.h"
#include "platform/widget/screen.h"
#include "playing.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/item/bagMessages.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/world/Skill/skillMessages.h"
#include "systemevents.h"

struct Keys : Playing {};

TEST_F(Keys, escapeClosesTheFrontWindowAndEnterConfirms) {
  login();
  const auto press = [&](int key) {
    dispatch(Event::KeyReleased{key});
    step(0.5);
  };
  std::string answers;
  const auto yes = [&] { answers += "yes "; };
  const auto no = [&] { answers += "no "; };
  auto& views = the<ViewManager>();
  views.open("BagBaseView");

  for (int key : {escapeKey, enterKey}) {
    the<TipController>().showConfirm({.text = "?", .onSecond = yes});  // only the second button does something
    press(key);
  }
  EXPECT_EQ(answers, "yes ") << "only Enter says yes";
  answers.clear();
  for (int key : {enterKey, escapeKey}) {
    the<TipController>().showConfirm({.text = "?", .onFirst = yes, .onSecond = no});
    press(key);
  }
  EXPECT_EQ(answers, "yes no ");

  EXPECT_TRUE(views.isOpened("BagBaseView"));
  press(enterKey);  // presses the button that sorts the bag
  EXPECT_TRUE(views.isOpened("BagBaseView"));
  press(escapeKey);
  EXPECT_FALSE(views.isOpened("BagBaseView"));
  closePopups();
  for (const bool unfolded : {true, false}) {  // with nothing left to close, Escape unfolds the menu, and then folds it
    press(escapeKey);
    EXPECT_EQ(the<HudController>().getOpenState(), unfolded);
  }
}

/// Escape opens the question whether to leave. A second Escape must mean yes.
TEST_F(Keys, aSecondEscapeMeansYes) {
  login();
  bool left = false;
  the<TipController>().showConfirm({.text = "?", .onFirst = [&] { left = true; }, .leaves = true});
  dispatch(Event::KeyReleased{escapeKey});
  EXPECT_TRUE(left);
}
TEST_F(Keys, escapeBuysNothing) {
  login(Warrior, 300);
  for (const auto& [key, bought] : {std::pair(escapeKey, 0u), {enterKey, 1u}}) {
    openSample("QuickBuyView");
    dispatch(Event::KeyReleased{key});
    step(0.5);
    EXPECT_FALSE(isOpen("QuickBuyView"));
    EXPECT_EQ(sent<c2s::quick_buy>().size(), bought);
  }
}
TEST_F(Keys, enterPressesTheMainButtonUnlessItCostsSomething) {
  login(Warrior, 300);
  openSample("guide_all_nocite");
  Widget& claim = widget("guide_all_nocite", "btn_KeepOn");
  int claimed = 0;
  claim.clicked = [&] { ++claimed; };
  const auto pressEnter = [this] {
    dispatch(Event::KeyReleased{enterKey});
    step(0.5);
  };
  claim.setIntParam("once", false);
  pressEnter();
  EXPECT_EQ(claimed, 1);
  claim.setIntParam("once", true);  // marks a button that costs something
  pressEnter();
  EXPECT_EQ(claimed, 1);
}
/// Enter presses the main button of a window, but must never spend real money or reset the skill bar. Such buttons need once=1.
TEST_F(Keys, enterNeitherPaysNorResetsTheSkillBar) {
  login(Warrior, 300);
  for (auto& [name, row] : the<ViewManager>().all()) {
    if (name == "Faulty" || name == "LoginView") continue;  // one fails on purpose, for another test; in the other, Enter logs in
    openSample(name);
    dispatch(Event::KeyReleased{enterKey});
    step(0.5);
    for (auto& order : sent<c2s::talk>()) EXPECT_FALSE(order.text.starts_with("@recharge")) << name;
    EXPECT_TRUE(sent<c2s::reset_short_cuts>().empty()) << name;
    closeAll();
  }
}
/// These windows say that a touch anywhere closes them. So do Enter, and a touch on these words, once the player has seen the window.
TEST_F(Keys, enterClosesWhatATouchAnywhereCloses) {
  login(Warrior, 300);
  for (const std::string_view name : {"TextTipsView", "TreasureAwardShowView", "ActSubType_20_bestTip"}) {
    openSample(name);
    ASSERT_TRUE(isOpen(name)) << name;
    dispatch(Event::KeyReleased{enterKey});
    step(0.5);
    EXPECT_FALSE(isOpen(name)) << name;

    openSample(name);
    const Rect window = the<ViewManager>().getOpenedUI(name)->root().getWorldRect();
    for (const bool hasSeenIt : {false, true}) {
      the<Screen>().touchBegan(window.x + window.width / 2, window.bottom() - 30);
      the<Screen>().touchEnded(window.x + window.width / 2, window.bottom() - 30);
      EXPECT_EQ(isOpen(name), !hasSeenIt) << name;
      step(1.5);
    }
  }
}
/// Escape and Enter must close what a page has opened, and not the whole window.
TEST_F(Keys, closeAPagesPopupBeforeItsWindow) {
  login(Warrior, 300);
  for (int key : {escapeKey, enterKey}) {
    the<ViewManager>().open("PetBaseView");
    the<ViewManager>().open("PetUpTipView", the<ViewManager>().getOpenedUI("PetView"));
    step(0.5);
    dispatch(Event::KeyReleased{key});
    step(0.5);
    EXPECT_FALSE(the<ViewManager>().isOpened("PetUpTipView"));
    EXPECT_TRUE(the<ViewManager>().isOpened("PetBaseView"));
  }
}

TEST_F(Keys, developersToolsNeedTheSettingDebug) {
  login();
  for (const bool debug : {false, true}) {
    the<Config>().Debug = debug;
    dispatch(Event::KeyReleased{pageUpKey});
    EXPECT_EQ(isOpen("GmView"), debug);
  }
}

static bool hasClosingButton(const Widget& w) {
  if (!w.visible) return false;
  std::string name = w.name;
  std::ranges::transform(name, name.begin(), [](unsigned char c) { return char(std::tolower(c)); });
  return name.find("close") != name.npos || std::ranges::any_of(w.children, [](auto& child) { return hasClosingButton(*child); });
}
static bool mayStayOnEscape(std::string_view view) {
  static const std::set<std::string_view> exceptions{
      "XianShiTeHui",     "ExpFubenResultView",                                    // closing these asks a question, or claims a prize
      "DeadView",         "HeroSelectView",     "guide_force_hero",                // in these, the player has to choose
      "AutoConnectView",  "WaitView",           "SuperKingPPView",  "WZZFPPView",  // these end by themselves
      "YCTGExpBottleFly", "ActTypeKFQFReward",                                     // these also end by themselves
      "Lasting",          "TestPages",                                             // these belong to other tests
  };
  return exceptions.contains(view);
}
/// Escape must close each popup, and each window that has a closing button or dims everything behind it.
TEST_F(Keys, escapeClosesAllPopupsAndWindows) {
  login(Warrior, 300);
  auto& views = the<ViewManager>();
  int closed = 0;
  for (auto& [name, row] : views.all()) {
    closeAll();
    openSample(name);
    if (row->isPopup()) comes(name);  // waits until those that came before it are closed
    auto* const view = views.getOpenedUI(name);
    if (!view || !view->isShow() || mayStayOnEscape(name)) continue;
    const bool isToClose = row->isPopup() || (row->isWindow() && (hasClosingButton(view->root()) || row->isModal()));
    if (!isToClose) continue;
    dispatch(Event::KeyReleased{escapeKey});
    step(0.1);
    EXPECT_FALSE(isOpen(name)) << name;
    ++closed;
  }
  EXPECT_GT(closed, 120);
  errors().clear();
}

/// Presses a key and releases it, as the system reports it.
static void sendKey(int key, int modifiers = 0) {
  for (const Uint32 type : {SDL_KEYDOWN, SDL_KEYUP}) {
    SDL_Event e{};
    e.type = type;
    e.key.keysym.sym = key;
    e.key.keysym.mod = Uint16(modifiers);
    sendToWindow(e);
  }
  the<Screen>().takeEvents();
}
/// Text from the system's input method: finished, or still being composed.
static void sendText(SDL_EventType type, const char* letters) {
  SDL_Event e{};
  e.type = type;
  std::strcpy(type == SDL_TEXTINPUT ? e.text.text : e.edit.text, letters);
  sendToWindow(e);
  the<Screen>().takeEvents();
}
/// An open edit box receives all keys, and only Enter also reaches the game.
TEST(KeysOfTheWindow, goToTheEditBoxOrToTheGame) {
  ::setenv("SDL_VIDEODRIVER", "dummy", 1);
  const TemporaryFolder folder;
  ::Run process;
  openProcess(process, {.writable = folder.path, .screen = true, .clock = Clock::Kind::Stepped, .log = Log::Silent});
  auto& screen = the<Screen>();
  auto& editor = screen.editor;
  Widget& box = screen.getRoot().add(parseLayout("box", "view 400x100\n  edit name 0,0 400x50\n")).child("name");
  std::vector<int> heardByGame;
  screen.keyChanged = [&](int key, bool down) {
    if (!down) heardByGame.push_back(key);
  };

  editor.begin(&box);
  editor.type("云天");
  sendKey(SDLK_a, KMOD_CTRL);
  editor.type("x");
  EXPECT_EQ(std::string(box.text), "x");
  SdkUtil::setClipboard("天");  // a button may have copied this text
  sendKey(SDLK_v, KMOD_CTRL);
  EXPECT_EQ(std::string(box.text), "x天");
  sendKey(SDLK_a, KMOD_CTRL);
  sendKey(SDLK_BACKSPACE);
  EXPECT_EQ(std::string(box.text), "");

  sendText(SDL_TEXTINPUT, "云");
  sendText(SDL_TEXTEDITING, "tian");
  for (const int key : {SDLK_BACKSPACE, SDLK_ESCAPE, SDLK_RETURN}) sendKey(key);
  EXPECT_EQ(editor.getComposed(), "tian") << "while the input method composes, these keys belong to it";
  sendText(SDL_TEXTINPUT, "天");
  EXPECT_EQ(editor.getComposed() + std::string(box.text), "云天");

  sendKey(SDLK_ESCAPE);
  EXPECT_FALSE(editor.isOpen());
  EXPECT_TRUE(heardByGame.empty());
  sendKey(SDLK_ESCAPE);  // no box is open now
  editor.begin(&box);
  sendKey(SDLK_KP_ENTER);
  EXPECT_FALSE(editor.isOpen());
  EXPECT_EQ(heardByGame, (std::vector{escapeKey, enterKey}));
}

#include <gtest/gtest.h>

#include "core/ui/motion.h"
#include "core/ui/sample.h"
#include "localserver/testclient.h"
#include "platform/widget/layout.h"
#include "platform/widget/screen.h"
#include "veteran.h"

/// How widgets react to fingers, the mouse and its wheel.
struct Hand : testing::Test, TestClient {
  Screen& screen = the<Screen>();
  Widget& put(std::string_view layout) {
    Widget& w = screen.getRoot().add(parseLayout("test.ui", layout));
    arrange(w);
    return w;
  }
  int& countClicks(Widget& w) {
    auto& count = counts.emplace_back(std::make_unique<int>());
    w.clicked = [&n = *count] { ++n; };
    return *count;
  }
  void touch(float x, float y, double seconds = 0) {
    screen.touchBegan(x, y);
    step(seconds);
    screen.touchEnded(x, y);
  }
  void drag(float x, float y, float toX, float toY) {
    constexpr int moves = 3;
    screen.touchBegan(x, y);
    for (int i = 1; i <= moves; ++i) {
      screen.touchMoved(x + (toX - x) * float(i) / moves, y + (toY - y) * float(i) / moves);
      step(0.05);
    }
    step(0.2);  // the finger rests, so that a list doesn't roll on
    screen.touchEnded(toX, toY);
  }
  std::vector<std::unique_ptr<int>> counts;
};

TEST_F(Hand, aHeldButtonRepeatsOnlyUnderTheFinger) {
  Widget& v = put("view 400x300\n  button more 0,0 50x50 repeats\n  panel cover 0,0 400x300 swallow hidden");
  Widget& more = v.child("more");
  Widget& cover = v.child("cover");
  int& n = countClicks(more);
  const auto during = [&](double seconds) {
    const int before = n;
    step(seconds);
    return n - before;
  };
  screen.touchBegan(10, 10);
  EXPECT_EQ(during(0.4), 0);
  EXPECT_GE(during(0.6), 4);
  screen.touchMoved(300, 200);
  EXPECT_EQ(during(2), 0);
  screen.touchMoved(10, 10);
  EXPECT_LE(during(0.1), 1);  // presses that were missed meanwhile aren't repeated
  EXPECT_GE(during(0.5), 3);
  more.rest(1);  // disables the button for a second
  EXPECT_EQ(during(0.9), 0);
  EXPECT_GE(during(1), 4);
  cover.visible = true;  // a question that the button has opened would cover it like this
  EXPECT_EQ(during(1), 0);
  cover.visible = false;
  EXPECT_EQ(during(1), 0);  // the button has let go of the finger, which would have to press it anew
  const int before = n;
  screen.touchEnded(10, 10);
  EXPECT_EQ(n, before);

  screen.touchBegan(10, 10);
  EXPECT_GE(during(1), 4);
  v.visible = false;
  EXPECT_EQ(during(1), 0);
}
TEST_F(Hand, aLayoutCanSayHowFastAHeldButtonRepeats) {
  const int& n = countClicks(put("view 400x300\n  button more 0,0 50x50 repeats pause=200").child("more"));
  touch(10, 10, 1.1);
  EXPECT_EQ(n, 5);
}
/// A button may be disabled under the finger, when its limit is reached or until the server has answered. It must not go on looking
/// pressed.
TEST_F(Hand, aDisabledButtonReturnsToItsSize) {
  Widget& more = put("view 400x300\n  button more 0,0 50x50").child("more");
  screen.touchBegan(10, 10);
  step(0.3);
  more.setEnabled(false);
  screen.touchEnded(10, 10);
  step(0.5);
  EXPECT_EQ(more.scale, 1);
  touch(10, 10, 0.3);  // while it is disabled, it doesn't react to the finger, either
  EXPECT_FALSE(more.isActing());
}
TEST_F(Hand, coveredAndDisabledButtonsAreNotPressed) {
  Widget& v = put("view 400x300\n  panel box 0,0 200x100\n    button a 0,0 50x50\n  panel cover 0,0 400x300 swallow hidden");
  int& n = countClicks(v.child("a"));
  touch(10, 10);
  EXPECT_EQ(n, 1);
  screen.touchBegan(10, 10);
  v.child("cover").visible = true;
  screen.touchEnded(10, 10);
  v.child("cover").visible = false;
  v.child("box").enabled = false;
  touch(10, 10);
  EXPECT_EQ(n, 1);
  v.child("box").enabled = true;
  touch(45, 45);  // far enough from the touches before: a hasty one at the same place may be ignored
  EXPECT_EQ(n, 2);
}
TEST_F(Hand, aFingerThatSlipsALittleOffAButtonPressesIt) {
  const int& n = countClicks(put("view 400x300\n  button a 0,0 50x50").child("a"));
  screen.touchBegan(45, 45);
  screen.touchEnded(55, 55);
  EXPECT_EQ(n, 1);
}
TEST_F(Hand, aQuickSecondTouchDoesNotPressANewButton) {
  Widget& shop = put("column 50x100\n  button ware 50x50\n  button next 50x50");
  const int& bought = countClicks(shop.child("next"));
  shop.child("ware").clicked = [&shop] { shop.child("ware").removeSelf(); };  // removes this button, so that the next one moves up
  for (double pause : {0.2, 0.6}) {
    touch(10, 10);
    step(pause);
  }
  EXPECT_EQ(bought, 0);
  touch(10, 10);
  EXPECT_EQ(bought, 1);
}
/// Players who tap a button again and again must not press the button that takes its place when the answer comes.
TEST_F(Hand, repeatedTapsDoNotPressANewButton) {
  Widget& goals = put("column 50x100\n  button claim 50x50\n  button leave 50x50");
  const int& clicksOnClaim = countClicks(goals.child("claim"));
  const int& clicksOnLeave = countClicks(goals.child("leave"));
  const auto tapFor = [this](double seconds) {
    for (double t = 0; t < seconds; t += 0.2) {
      touch(10, 10, 0.05);
      step(0.15);
    }
  };
  tapFor(1);
  EXPECT_GE(clicksOnClaim, 5);
  step(0.1);
  goals.child("claim").removeSelf();
  step(0.05);
  tapFor(0.4);
  EXPECT_EQ(clicksOnLeave, 0);
  tapFor(1);
  EXPECT_GE(clicksOnLeave, 3);
}
/// Out of habit, players touch the same place once more a second later. If another button has appeared there meanwhile, that touch must not
/// pay, nor press what does harm by mistake (aimed=1), nor lead the player away (ground=1, the ground of the map), nor press anything in
/// another window.
TEST_F(Hand, aSecondTouchInTheSamePlaceDoesNotPay) {
  struct Kind {
    const char* words;   // of the button that appears, in its layout
    int pressesByHabit;  // how many times the second touch presses it
    const char* window = "test.ui";
  };
  for (const auto& [words, pressesByHabit, window] : {Kind{"once=1", 0}, {"aimed=1", 0}, {"ground=1", 0}, {"", 1}, {"", 0, "other.ui"}}) {
    SCOPED_TRACE(::text("%s %s", window, words));
    // "claim" covers "buy" until it is pressed
    Widget& page = put(::text("panel 200x100\n  button buy 100x50 %s\n  button claim 100x50", words));
    const int& bought = countClicks(page.child("buy"));
    page.child("buy").layout = window;
    page.child("claim").clicked = [&page] { page.child("claim").visible = false; };
    touch(10, 10);
    step(1);
    touch(10, 10);  // out of habit
    step(1.1);
    EXPECT_EQ(bought, pressesByHabit);

    for (int meant : {1, 2}) {  // by now, the player wants to press the new button
      touch(10, 10);
      step(1);
      EXPECT_EQ(bought, pressesByHabit + meant);
    }
    page.removeSelf();
  }
}
/// While players read a tip, they see the button behind it. Their first touch there only closes the tip. The next touch must press the
/// button, unless it belongs to a slow double click: that would buy something by mistake.
TEST_F(Hand, aButtonBehindATipReactsToTheNextTouch) {
  loginVeteran(*this);
  openSample("PetShengShouView");
  step(1);
  Widget& up = widget("PetShengShouView", "btnUp");
  const int& presses = countClicks(up);
  const Rect r = up.getWorldRect();
  for (const auto& [pause, expected] : {std::pair(0.45, 0), {0.8, 1}}) {
    openSample("ItemTipView");
    step(1.5);
    touch(r.x + r.width - 10, r.y + 10, 0.05);
    step(pause);
    ASSERT_FALSE(the<ViewManager>().isOpened("ItemTipView"));
    ASSERT_EQ(presses, 0);
    touch(r.x + r.width - 10, r.y + 10, 0.05);
    step(0.1);
    EXPECT_EQ(presses, expected) << "after a pause of " << pause << " seconds";
  }
}
/// A button that would do harm if it were pressed by mistake (aimed=1) ignores a short touch while it is new under the finger. It must
/// react to a finger that stays on it.
TEST_F(Hand, aLongTouchPressesANewButton) {
  // "activate" covers "raise" until it is pressed
  Widget& page = put("panel 100x100\n  button raise 100x50 aimed=1 repeats\n  button activate 100x50");
  const int& raised = countClicks(page.child("raise"));
  page.child("activate").clicked = [&page] { page.child("activate").visible = false; };
  touch(10, 10);  // presses "activate"
  step(0.7);
  touch(10, 10, 0.1);
  EXPECT_EQ(raised, 0);
  touch(10, 10, 2);
  EXPECT_GE(raised, 4);
}
TEST_F(Hand, aThumbThatCountsAsTwoFingersPressesOnce) {
  Widget& v = put("view 400x400\n  button buy 0,0 100x100\n  button other 200,0 100x100\n");
  const int& bought = countClicks(v.child("buy"));
  const int& others = countClicks(v.child("other"));
  for (int finger : {1, 2}) screen.touchBegan(50 + float(finger), 50, finger);
  screen.touchBegan(250, 50, 3);
  for (int finger : {1, 2}) screen.touchEnded(50 + float(finger), 50, finger);
  screen.touchEnded(250, 50, 3);
  EXPECT_EQ(std::pair(bought, others), std::pair(1, 1));
}
TEST_F(Hand, aDoubleClickPaysOnce) {
  for (const char* layout : {"panel 100x40\n  button prize 100x40 once=1", "holder 100x40 once=1\n  button prize 100x40"}) {
    const int& bought = countClicks(put(layout).child("prize"));
    // Each touch counts only if the one before it was some time ago, even if the player goes on clicking.
    for (const double pause : {0.2, 0.7, 0.2, 0.2, 0.2, 0.2, 0.7}) {
      touch(10, 10);
      step(pause);
    }
    EXPECT_EQ(bought, 2) << "only the first touch and the third, which comes after 0.7 seconds, should count: " << layout;
  }
}
TEST_F(Hand, aDoubleClickDoesNotUndoItself) {
  Widget& pet = put("button 100x40 \"出战\"");
  pet.clicked = [&pet] { pet.setText(pet.text == "出战" ? "召回" : "出战"); };
  for (const double pause : {0.2, 0.6}) {
    touch(10, 10);
    step(pause);
  }
  EXPECT_EQ(*pet.text, "召回");
  touch(10, 10);
  EXPECT_EQ(*pet.text, "出战");
}
/// A button flashes while the player can pay for it. Once it has stopped, a further press would only bring a refusal, which players who
/// press quickly don't expect yet.
TEST_F(Hand, aPressTooManyIsIgnoredAtFirst) {
  Widget& raise = put("button 100x40");
  int presses = 0;
  raise.clicked = [&] { raise.flash(++presses < 2); };  // the player can pay for two presses
  raise.flash(true);
  for (int n = 0; n < 3; ++n) {
    touch(10, 10);
    step(0.2);
  }
  EXPECT_EQ(presses, 2);
  step(0.6);
  touch(10, 10);
  EXPECT_EQ(presses, 3);  // by now, the player wants to read what they lack
}
TEST_F(Hand, aTextReactsOnlyOnItsLinks) {
  Widget& v = put("view 400x100\n  button prize 400x40\n  label news 400x40 \"<font touch='true' value=7>神剑</font>被云天获得\"");
  const int& looked = countClicks(v.child("prize"));
  std::string link;
  v.child("news").elementClicked = [&link](const std::string& value) { link += value; };
  touch(300, 10);
  EXPECT_EQ(looked, 1);
  touch(10, 10);
  EXPECT_EQ(looked, 1);
  EXPECT_EQ(link, "7");
}
TEST_F(Hand, aTouchBesideAButtonPressesTheNearest) {
  Widget& v = put("view - 0,0 400x300 swallow\n  button left 50,50 60x60\n  button right 114,50 60x60\n  button row 50,120 60x60");
  std::string clicked;
  for (const char* name : {"left", "right", "row"}) v.child(name).clicked = [&clicked, name] { clicked += name; };
  const auto pressedAt = [&](float x, float y) {
    touch(x, y);
    step(1);
    return std::exchange(clicked, "");
  };
  EXPECT_EQ(pressedAt(111, 80), "left");  // the gap between these two buttons reaches from 110 to 114
  EXPECT_EQ(pressedAt(113, 80), "right");
  EXPECT_EQ(pressedAt(80, 116), "row");
  EXPECT_EQ(pressedAt(80, 109), "left") << "a touch on a button presses its neighbour";
  EXPECT_EQ(pressedAt(80, 40), "") << "a touch that is far from every button presses one";
  v.clicked = [&clicked] { clicked += "window"; };
  EXPECT_EQ(pressedAt(111, 80), "left") << "a touch that just misses a button closes the window";
  EXPECT_EQ(pressedAt(80, 40), "window");
  drag(300, 50, 300, 250);
  EXPECT_EQ(clicked, "") << "a stroke closes the window";
  put("view - 0,0 400x300 swallow");
  EXPECT_EQ(pressedAt(111, 80), "") << "a touch presses a button that is covered";
}
TEST_F(Hand, aTouchBesideAListPressesOnlyVisibleRows) {
  Widget& v =
      put("view - 0,0 400x300 swallow\n  button stop 0,0 60x60\n  scroll strip 68,0 100x60 across\n    button first 0,0 60x60\n"
          "    button hidden 102,0 60x60");
  const int& stop = countClicks(v.child("stop"));
  const int& first = countClicks(v.child("first"));
  const int& hidden = countClicks(v.child("hidden"));
  for (const float x : {65.f, 170.f}) {  // between "stop" and "first", but nearer to "first"; on "hidden", which the strip cuts off
    touch(x, 30);
    step(1);
  }
  EXPECT_EQ(first, 1);
  EXPECT_EQ(stop, 0);
  EXPECT_EQ(hidden, 0);
}
TEST_F(Hand, theFrameOfAWindowIsPartOfIt) {
  const int& behind = countClicks(put("view - 0,0 600x400"));
  put("view - 100,100 400x200 framed swallow");
  touch(90, 90);
  EXPECT_EQ(behind, 0);
  touch(60, 60);
  EXPECT_EQ(behind, 1);
}
TEST_F(Hand, onlyTheLeftMouseButtonPresses) {
  int& n = countClicks(put("button 100x40"));
  for (auto button : {MouseButton::Right, MouseButton::Middle, MouseButton::Left})
    for (bool down : {true, false}) screen.mouse(button, down, 10, 10);
  EXPECT_EQ(n, 1);
}

TEST_F(Hand, quickTapsAreReportedTogether) {
  Widget& v = put("view 400x300\n  panel a 0,0 50x50\n  panel b 100,0 50x50\n  button c 200,0 50x50");
  std::string reported;
  for (const char* name : {"a", "b"}) v.child(name).tapped = [&reported, name](int times) { reported += ::text("%s%s ", name, times); };
  int& other = countClicks(v.child("c"));
  const auto tap = [&](float x) {
    touch(x, 10, 0.05);
    step(0.05);
  };
  const auto reportedAfter = [&](std::initializer_list<float> taps) {
    for (float x : taps) tap(x);
    step(0.5);
    return std::exchange(reported, "");
  };
  EXPECT_EQ(reportedAfter({10}), "a1 ");
  EXPECT_EQ(reportedAfter({10, 10}), "a2 ");
  EXPECT_EQ(reportedAfter({10, 10, 10}), "a3 ");
  EXPECT_EQ(reportedAfter({10, 110}), "a0 ");  // "b" counts taps, too: a tap there cancels those on "a", and isn't counted itself
  EXPECT_EQ(reportedAfter({10, 210}), "a1 ");
  EXPECT_EQ(other, 1);
  touch(10, 10);
  step(0.3);
  touch(10, 10, 0.3);  // a second tap counts if it begins soon enough, however long it lasts
  EXPECT_EQ(reportedAfter({}), "a2 ");
  tap(10);
  v.destroyChildren();
  EXPECT_EQ(reportedAfter({}), "");
}

struct NestedLists : Hand {
  Widget& v = put(R"(view 400x300
  scroll outer 0,0 200x200
    scroll inner 0,0 200x100
      panel long 0,0 200x200
    scroll strip 0,100 200x100 across
      panel wide 0,0 500x100
    panel more 0,300 200x200
)");
  /// How far the lists outer, inner and strip are scrolled.
  std::array<float, 3> offsets() {
    const auto at = [this](const char* list) { return v.child(list).scrolling->offset; };
    return {at("outer"), at("inner"), at("strip")};
  }
};
using Offsets = std::array<float, 3>;
TEST_F(NestedLists, theWheelTurnsTheInnerListFirst) {
  for (int i = 0; i < 3; ++i) screen.wheel(10, 10, -1);
  EXPECT_EQ(offsets(), (Offsets{60, 100, 0}));  // by 60 a turn; after two turns, the inner list was at its end
  for (int i = 0; i < 2; ++i) screen.wheel(10, 10, 1);
  EXPECT_EQ(offsets(), (Offsets{60, 0, 0}));
  screen.wheel(10, 10, 1);
  EXPECT_EQ(offsets(), (Offsets{0, 0, 0}));
}
TEST_F(Hand, aSmallMovementStillPressesAButtonInAList) {
  Widget& list = put("scroll s 100x100 across\n  button a 0,0 80x80\n  button b 300,0 80x80\n");
  const int& clicks = countClicks(list.child("a"));
  drag(40, 40, 53, 42);
  EXPECT_EQ(clicks, 1);
  EXPECT_EQ(list.scrolling->offset, 0);
}
TEST_F(NestedLists, aDragMovesTheListOfItsDirection) {
  drag(100, 150, 55, 145);
  EXPECT_EQ(offsets(), (Offsets{0, 0, 45}));  // the strip
  drag(100, 150, 105, 105);
  EXPECT_EQ(offsets(), (Offsets{45, 0, 45}));  // the outer list
  drag(100, 50, 100, -130);                    // three moves of 60: after two, the inner list is at its end; the third moves the outer one
  EXPECT_EQ(offsets(), (Offsets{105, 100, 45}));
}
TEST_F(NestedLists, theScrollBarFollowsTheFinger) {
  drag(198, 20, 198, 70);
  EXPECT_EQ(offsets(), (Offsets{125, 0, 0}));  // 2.5 times as far as the finger, as the list is so much longer than its room

  drag(198, 70, 150, 10);  // the finger may leave the bar
  EXPECT_EQ(offsets(), (Offsets{0, 0, 0}));
}
TEST_F(Hand, anArrowScrollsItsList) {
  Widget& v = put("view 400x100\n  scroll strip 50,0 100x60 across arrows\n    panel wide 0,0 500x60");
  const auto scrolledBy = [&] { return v.child("strip").scrolling->offset; };
  // The arrows stand beside the strip. Each touch scrolls by 80 % of its width.
  touch(160, 30);
  step(2);
  EXPECT_NEAR(scrolledBy(), 80, 5);
  touch(40, 30);
  step(2);
  EXPECT_NEAR(scrolledBy(), 0, 5);
}
TEST_F(NestedLists, nothingScrollsBehindADialog) {
  put("view - 300x300 swallow");
  screen.wheel(10, 10, -1);
  drag(100, 150, 100, 50);
  EXPECT_EQ(offsets(), (Offsets{0, 0, 0}));
}
TEST_F(NestedLists, aSliderInAListKeepsTheFinger) {
  Widget& knob = v.child("wide");
  std::vector<Touch::Phase> phases;
  knob.touched = [&](const Touch& t) {
    if (phases.empty() || phases.back() != t.phase) phases.push_back(t.phase);
  };
  v.child("outer").scrolling->locked = true;  // otherwise this list could follow the finger's first movement
  screen.touchBegan(100, 150);
  screen.touchMoved(100, 120);
  screen.touchMoved(20, 120);
  screen.touchEnded(20, 120);
  EXPECT_EQ(phases, (std::vector{Touch::Began, Touch::Moved, Touch::Ended}));
  EXPECT_EQ(offsets(), (Offsets{0, 0, 0}));
}

TEST_F(Hand, anAnimationContinuesWhenItsPageIsDrawnAgain) {
  Widget& v = put("view 400x300\n  button claim 0,0 50x50\n  picture arrow 100,0 20x20");
  const auto draw = [&] {
    v.child("claim").flash(true);
    runArrowAction({&v.child("arrow")}, {.x = 0, .y = 10, .time = 1});
  };
  draw();
  step(0.4);
  const auto state = [&] { return std::pair(v.child("claim").getFlashAge(), float(v.child("arrow").y)); };
  const auto before = state();
  draw();
  EXPECT_EQ(state(), before);
  EXPECT_LT(before.second, -3) << "it should go up first";
}

/// Finds the visible lists that have more rows than they show, with inner lists last.
static void findLists(Widget& w, std::vector<Widget*>& lists) {
  if (!w.visible) return;
  if (w.scrolling && !w.scrolling->locked && w.scrolling->content > w.getRoom() + 1) lists.push_back(&w);
  for (auto& c : w.children) findLists(*c, lists);
}
/// Opens every view as a veteran, one after the other. Errors don't count here: other tests look for them.
template <class F> static void visitAll(TestClient& client, F visit) {
  loginVeteran(client);
  for (auto& [name, row] : the<ViewManager>().all()) {
    auto* const view = openSample(name);
    if (!view) continue;
    client.step(0.1);
    visit(name, view->root());
    the<ViewManager>().close(name);
    the<ViewManager>().closeOtherView();  // closes the views that this one has opened
    client.step(0.1);
  }
  client.errors().clear();
}
/// The part of a widget that neither the screen nor a scrolled list around it cuts off.
static Rect visiblePart(const Widget& widget) {
  Rect seen = widget.getWorldRect();
  for (const Widget* w = widget.parent; w; w = w->parent)
    if (w->clips || !w->parent) seen = seen & w->getWorldRect();
  return seen;
}
TEST_F(Hand, theWheelReachesEveryList) {
  size_t reached = 0;
  visitAll(*this, [&](std::string_view name, Widget& view) {
    std::vector<Widget*> lists;
    findLists(view, lists);
    for (Widget* list : lists) {
      const Rect seen = visiblePart(*list);
      if (seen.isEmpty()) continue;
      const float x = seen.x + seen.width / 2;
      const float y = seen.y + seen.height / 2;
      // This page is locked: the player has to open it first.
      if (const Widget* front = screen.widgetAt(x, y); front && front->name == "unlockBg") continue;
      constexpr int most = 100;  // inner lists take the wheel until they are at their ends
      for (int i = 0; i < most && list->scrolling->offset <= 0; ++i) screen.wheel(x, y, -1);
      EXPECT_GT(list->scrolling->offset, 0) << name << " has a list that the mouse wheel doesn't move: " << list->name;
      ++reached;
    }
  });
  EXPECT_GT(reached, 50u);
}

static bool reacts(const Widget& w) {
  return w.clicked || w.tapped || w.touched || w.elementClicked || w.getIntParam("help") || w.kind == Widget::Kind::Edit;
}
/// Finds widgets that take a touch without reacting, although their row would react.
static void findDeaf(Widget& w, bool rowReacts, std::set<std::string>& deaf) {
  if (!w.visible || !w.enabled) return;
  const Rect r = w.getWorldRect();
  const bool isTouched = takesTouch(w) && the<Screen>().widgetAt(r.x + r.width / 2, r.y + r.height / 2) == &w;
  if (rowReacts && isTouched && !reacts(w)) deaf.insert(w.parent->name + "." + w.name);
  for (auto& c : w.children) findDeaf(*c, rowReacts || w.clicked || w.tapped, deaf);
}
TEST_F(Hand, noWidgetBlocksTheTouchesOnItsRow) {
  visitAll(*this, [](std::string_view name, Widget& view) {
    std::set<std::string> deaf;
    constexpr bool rowReacts = false;
    findDeaf(view, rowReacts, deaf);
    EXPECT_EQ(deaf, std::set<std::string>()) << name << ": these widgets keep touches from their row";
  });
}
/// Finds buttons that do nothing: neither they nor a widget around them reacts. A button without an onClick looks like any other.
static void findDead(Widget& w, bool parentReacts, std::set<std::string>& dead) {
  if (!w.visible || !w.enabled) return;
  const bool doesSomething = parentReacts || reacts(w);
  if (w.kind == Widget::Kind::Button && !doesSomething) dead.insert(w.parent->name + "." + w.name);
  for (auto& c : w.children) findDead(*c, doesSomething, dead);
}
TEST_F(Hand, everyButtonDoesSomething) {
  visitAll(*this, [](std::string_view name, Widget& view) {
    if (name == "WidgetKinds") return;  // this view only shows what widgets look like
    std::set<std::string> dead;
    constexpr bool parentReacts = false;
    findDead(view, parentReacts, dead);
    EXPECT_EQ(dead, std::set<std::string>()) << name << ": these buttons do nothing when they are pressed";
  });
}
/// Finds labels without a text that react to clicks. Players who just miss a button would be led away by something invisible.
static void findUnseen(Widget& w, std::set<std::string>& unseen) {
  if (!w.visible || !w.enabled) return;
  if (w.kind == Widget::Kind::Label && w.clicked && w.text->empty()) unseen.insert(w.parent->name + "." + w.name);
  for (auto& c : w.children) findUnseen(*c, unseen);
}
TEST_F(Hand, noEmptyLabelReactsToTouches) {
  visitAll(*this, [](std::string_view name, Widget& view) {
    std::set<std::string> unseen;
    findUnseen(view, unseen);
    EXPECT_EQ(unseen, std::set<std::string>()) << name << ": players can't see these labels, but press them";
  });
}
/// A touch on the edge of a window must not reach the ground behind it: the player would walk away.
TEST_F(Hand, noWindowLetsTouchesThroughToTheGround) {
  visitAll(*this, [](std::string_view name, Widget& view) {
    const bool hasGivenWay = !view.isShown();  // to a more important popup that came by chance
    if (!view.framed || hasGivenWay) return;
    view.setIntParam("letsTouchesThrough", false);  // as if the popup weren't new: touches pass through a popup that has only just appeared
    const Rect r = view.getWorldRect();
    const Widget* const at = the<Screen>().widgetAt(r.x + 3, r.y + 3);
    EXPECT_FALSE(at && at->getIntParam("ground")) << name << " lets a touch on its corner through to the ground";
  });
}
/// Finds widgets that aren't high enough for a finger on a phone, which would press a neighbour instead.
static void findFlat(Widget& w, std::set<std::string>& flat) {
  if (!w.visible || !w.enabled) return;
  const Rect r = w.getWorldRect();
  const float scale = w.height > 0 ? r.height / w.height : 1;  // a window grows while it opens
  const float fingertip = 36 * scale;
  const auto isHit = [&](float y) { return the<Screen>().widgetAt(r.x + r.width / 2, y) == &w; };
  float top = r.y + r.height / 2;
  float bottom = top;
  if (w.clicked && r.height < fingertip && isHit(top)) {
    while (isHit(top - 1)) --top;  // a touch a little beside the widget still presses it
    while (isHit(bottom + 1)) ++bottom;
    const float reach = bottom - top + 1;
    if (reach < fingertip) flat.insert(::text("%s.%s: %s", w.parent->name, w.name, reach));
  }
  for (auto& c : w.children) findFlat(*c, flat);
}
TEST_F(Hand, rowsAreHighEnoughForAFinger) {
  visitAll(*this,
           [](std::string_view name, Widget& view) {
             std::set<std::string> flat;
             findFlat(view, flat);
             EXPECT_EQ(flat, std::set<std::string>())
                 << name << ": a finger would miss these. They must be higher or farther apart, as a fingertip needs 36 points";
           });
}

#include <gtest/gtest.h>

#include "core/bulletscreen.h"
#include "core/gamescene.h"
#include "localserver/testclient.h"
#include "platform/screen.h"
#include "qngame/services/Figures.h"

struct Display : testing::Test, TestClient {
  Widget& put(float x, float y, float width, float height) {
    Widget& w = the<Screen>().getRoot().add(std::make_unique<Widget>());
    w.setPosition(x, y);
    w.setSize(width, height);
    return w;
  }
  static size_t shownOn(const Widget& w) { return w.getMarks().size(); }
};

TEST_F(Display, aWidgetHasOneModelAndItGoesWhenToldTo) {
  Widget& node = put(100, 100, 200, 300);
  auto& model = addModelInWidget({&node}, 1001, {.direction = DIRECTION_RIGHT});
  addModelInWidget({&node}, 1002);
  EXPECT_EQ(shownOn(node), 1u);
  addModelInWidget({&node}, 0);  // a monster without a look
  EXPECT_EQ(shownOn(node), 0u);
  model.show(1003);
  model.destroy();
  model.destroy();
  model.act(Actions::Attack, DIRECTION_LEFT);  // nobody is there to do it
  EXPECT_EQ(shownOn(node), 0u);
}
TEST_F(Display, effectsEndByThemselvesOrWhenTakenAway) {
  Widget& node = put(100, 100, 200, 300);
  int ended = 0;
  addEffect({&node}, 79389, {.z = 999});
  addEffect({&node}, 79389, {.x = 5});
  addEffect({&node}, showEffectOf(40001));
  addEffect({&node}, 79300, {.once = true, .callback = [&] {
                               ++ended;
                               addEffect({&node}, 79301, {.once = true});  // one leads to the next
                             }});
  EXPECT_EQ(node.getEffects().size(), 3u);
  step(1);
  EXPECT_EQ(ended, 1);
  removeEffect({&node}, 79389);
  step(2);
  EXPECT_EQ(node.getEffects(), List{showEffectOf(40001)});
}

TEST_F(Display, theWorldHearsOneFingerWhereNoViewLies) {
  struct Ears : Owner {
    std::vector<Event::TouchEvent> heard;
    Ears() { listen<&Ears::onTouch>(); }
    void onTouch(const Event::TouchEvent& e) { heard.push_back(e); }
  } ears;
  auto& screen = the<Screen>();
  const auto tap = [&] {
    screen.touchBegan(5, 715);
    screen.touchMoved(8, 712);
    screen.touchEnded(8, 712);
    return std::exchange(ears.heard, {});
  };
  EXPECT_TRUE(tap().empty());  // no map yet
  the<GameScene>().lookAt(1000, 500);
  const auto first = tap();
  ASSERT_EQ(first.size(), 3u);
  EXPECT_EQ(first[0].x, 1000 - 640 + 5);
  EXPECT_EQ(first[0].y, 500 - 360 + 715);
  step(0.1);
  EXPECT_TRUE(tap().empty()) << "too soon after the last";
  step(0.1);
  EXPECT_EQ(tap().size(), 3u);
  step(1);
  Widget& window = put(0, 600, 200, 120);
  window.swallows = true;
  EXPECT_TRUE(tap().empty());
  window.removeSelf();
  the<GameScene>().clear();
  EXPECT_TRUE(tap().empty());
}

struct Bullets : Display {
  Widget& place = put(0, 0, 600, 100);
  BulletScreen& bullets = place.own<BulletScreen>();
  std::vector<std::string> flying() {
    std::vector<std::string> texts;
    for (auto& c : place.children) texts.push_back(c->text);
    return texts;
  }
  using Texts = std::vector<std::string>;
};
TEST_F(Bullets, eachTextFliesInAFreeLaneOrNotAtAll) {
  bullets.start({.speed = 0.5, .lineHeight = 30}, {"一", "二", "三", "四"});  // less than a pixel: they stand
  EXPECT_EQ(flying(), Texts{"一"});
  step(3);
  EXPECT_EQ(flying(), Texts({"一", "二", "三"}));
  EXPECT_EQ(place.children[1]->y + place.children[1]->height / 2, 45);
  EXPECT_EQ(place.children[0]->x, 650);
  bullets.start({.direction = BulletScreenConfig::Left2Right, .speed = 20}, {"甲"});
  EXPECT_EQ(flying(), Texts{"甲"});
  EXPECT_EQ(place.children[0]->x, -place.children[0]->width);
  step(2);
  EXPECT_EQ(flying(), Texts());
  bullets.addContent("乙");
  step(0.5);
  EXPECT_EQ(flying(), Texts{"乙"});
}
TEST_F(Bullets, aLoopRepeatsWhatWasAddedAndEndsWithItsWidget) {
  bullets.start({.speed = 100, .isLoop = true});
  bullets.addContent("甲");
  for (int i = 0; i < 3; ++i) {
    step(0.6);
    EXPECT_EQ(flying().size(), 1u);
  }
  bullets.stop();
  const float x = place.children[0]->x;
  step(1);
  EXPECT_EQ(place.children[0]->x, x);
  bullets.resume();
  const auto timers = the<TimerManager>().getTimerCount();
  place.removeSelf();
  step(0.1);
  EXPECT_EQ(the<TimerManager>().getTimerCount(), timers - 2);
}

#include <gtest/gtest.h>

#include <random>

#include "localserver/testclient.h"
#include "platform/screen.h"

/// A player who opens what there is, taps and drags anywhere and loses the line now and then.
struct Restless : testing::TestWithParam<unsigned>, TestClient {
  std::minstd_rand random{GetParam()};
  float upTo(float n) { return float(random() % unsigned(n)); }
  void openSomething() {
    auto& views = the<ViewManager>().all();
    const auto any = std::next(views.begin(), long(random() % views.size()));
    constexpr std::string_view beforeTheGame[] = {"HotUpdateView", "HotUpdateTips", "LoadingView", "LoginView"};
    if (std::ranges::find(beforeTheGame, any->first) == std::end(beforeTheGame) && any->first != "Faulty")
      the<ViewManager>().open(any->first);
  }
  void drag() {
    auto& screen = the<Screen>();
    screen.touchBegan(upTo(1280), upTo(720));
    step(0.05);
    screen.touchMoved(upTo(1280), upTo(720));
    screen.touchEnded(upTo(1280), upTo(720));
  }
  void tap() {
    std::vector<Widget*> all;
    collect(the<Screen>().getRoot(), all);
    if (!all.empty()) the<Screen>().click(*all[random() % all.size()]);
  }
  void collect(Widget& w, std::vector<Widget*>& all) {
    if (!w.visible) return;
    if (w.clicked) all.push_back(&w);
    for (auto& c : w.children) collect(*c, all);
  }
  void closeAll() {
    while (!the<ViewManager>().getTopViews().empty() && random() % 20) the<ViewManager>().getTopViews().back()->close();
  }
};
TEST_P(Restless, meetsNoError) {
  login(1 << GetParam() % 3, 40 + 130 * GetParam());
  const int moves = std::getenv("RESTLESS_MOVES") ? std::atoi(std::getenv("RESTLESS_MOVES")) : 600;
  for (int i = 0; i < moves && errors().empty(); ++i) {
    SCOPED_TRACE(i);
    switch (random() % 16) {
      case 0: openSomething(); break;
      case 1:
      case 2: drag(); break;
      case 3: step(upTo(8)); break;
      case 4: closeAll(); break;
      case 5:
        if (random() % 10 == 0) line().cut();
        break;
      default: tap();
    }
    step(0.05);
  }
  EXPECT_EQ(errors(), std::vector<std::string>());
}
INSTANTIATE_TEST_SUITE_P(Players, Restless, testing::Range(1u, 7u));

#include <gtest/gtest.h>

#include <random>

#include "core/web/asks.h"
#include "localserver/modules.h"
#include "localserver/testclient.h"
#include "localserver/world.h"
#include "platform/widget/screen.h"
#include "qngame/AI/AIController.h"
#include "qngame/Scene/TargetController.h"
#include "qngame/shared/world/WorldData.h"

/// A player who opens what there is, taps and drags anywhere, lets the character fight, travels, dies, loses the line, goes back to the
/// login and gets an update now and then.
struct Restless : testing::TestWithParam<unsigned>, TestClient {
  std::minstd_rand random{GetParam() + unsigned(std::getenv("RESTLESS_SEED") ? std::atoi(std::getenv("RESTLESS_SEED")) : 0)};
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
  Session* session() {  // nothing while the line is lost
    const auto& all = getServer().getSessions();
    return all.empty() || !all[0]->inGame ? nullptr : all[0].get();
  }
  void fight() {
    const auto state = AIStata(random() % (AI_STATA_GET_DROP + 1));
    the<AIController>().setAIState(state, {.targetId = the<TargetController>().getNearestMonster(), .task_id = i64(100001 + random() % 9)});
  }
  void travelOrDie() {
    if (!session()) return;
    const auto maps = table<MapData>().all();
    if (random() % 4)
      World(*session()).enterMap(maps[random() % maps.size()].id);
    else
      World(*session()).hurtPlayer(1000000000000);
  }
  void changeData() {
    if (session()) setModule(*session(), ModuleType(1 + random() % 120), i64(random() % 120), i64(random() % 7));
  }
  void beginAnew() {
    if (random() % 2)
      ask(Ask::onBackLogin{});
    else
      restart();
    step(upTo(2));
    login(1 << random() % 3, 40 + i64(random() % 1000));
  }
  void closeAll() {
    while (!the<ViewManager>().getTopViews().empty() && random() % 20) the<ViewManager>().getTopViews().back()->close();
  }
};
TEST_P(Restless, meetsNoError) {
  the<Config>().WEB_KEY = "a key";  // nobody answers its calls
  login(1 << GetParam() % 3, 40 + 130 * GetParam());
  const int moves = std::getenv("RESTLESS_MOVES") ? std::atoi(std::getenv("RESTLESS_MOVES")) : 600;
  for (int i = 0; i < moves && errors().empty(); ++i) {
    SCOPED_TRACE(i);
    switch (random() % 20) {
      case 0: openSomething(); break;
      case 1:
      case 2: drag(); break;
      case 3: step(upTo(8)); break;
      case 4: closeAll(); break;
      case 5:
        if (random() % 10 == 0) line().cut();
        break;
      case 6: fight(); break;
      case 7:
        if (random() % 5 == 0) travelOrDie();
        break;
      case 8: changeData(); break;
      case 9:
        if (random() % 20 == 0) beginAnew();
        break;
      default: tap();
    }
    step(0.05);
  }
  EXPECT_EQ(errors(), std::vector<std::string>());
}
INSTANTIATE_TEST_SUITE_P(Players, Restless, testing::Range(1u, 7u));

#include <gtest/gtest.h>

#include <random>

#include "core/ask/asks.h"
#include "core/ui/sample.h"
#include "localserver/belongings.h"
#include "localserver/modules.h"
#include "localserver/testclient.h"
#include "localserver/world.h"
#include "platform/widget/screen.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/world/AI/AIController.h"
#include "qngame/world/Scene/TargetController.h"

/// A player who opens what there is, taps and drags anywhere, lets the character fight, travels, dies, loses the line, fills the bag,
/// goes back to the login and gets an update now and then.
struct Restless : testing::TestWithParam<unsigned>, TestClient {
  std::minstd_rand random{GetParam() + unsigned(std::getenv("RESTLESS_SEED") ? std::atoi(std::getenv("RESTLESS_SEED")) : 0)};
  float upTo(float n) { return float(random() % unsigned(n)); }
  void openSomething() {
    auto& views = the<ViewManager>().all();
    const auto any = std::next(views.begin(), long(random() % views.size()));
    constexpr std::string_view beforeTheGame[] = {"HotUpdateView", "HotUpdateTips", "LoadingView", "LoginView"};
    if (std::ranges::find(beforeTheGame, any->first) == std::end(beforeTheGame) && any->first != "Faulty") openSample(any->first);
  }
  void fillBag() {
    if (!session()) return;
    Belongings own(*session());
    constexpr size_t tooMany = 500;  // then all goes, as somebody sells it
    for (auto& [package, stored] : std::map(own.packages()))
      if (stored.size() > tooMany)
        for (auto& [cell, item] : stored) own.remove(item, item.item_num);
    const auto items = table<ItemTypeData>().all();
    for (int kinds = 0; kinds < 30; ++kinds) own.give(items[random() % items.size()].id, 1 + i64(random() % 20));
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
  /// Whoever finds himself at the login enters again, and in the end answers what he is asked; else the way back is the client's affair.
  void stayInTheGame() {
    constexpr double patience = 60;
    const double now = the<Clock>().now();
    if (session())
      lastPlayed = now;
    else if (the<ViewManager>().isOpened("LoginView"))
      login(1 << random() % 3, 40 + i64(random() % 1000));
    else if (the<ViewManager>().isOpened("QuestionView") && now - lastPlayed > patience / 2)
      click("QuestionView", "btnFirst");  // among all that he can touch he seldom hits it
    else if (now - lastPlayed > patience)
      throw Error(::text("out of the game for a minute, before%s", openViews()));
  }
  static std::string openViews() {
    std::string names;
    for (auto* view : the<ViewManager>().getTopViews()) names += (view->isShow() ? " " : " hidden:") + std::string(view->getName());
    return names;
  }
  double lastPlayed = 0;
  void closeAll() {                      // but the main screen, which no player can close
    std::vector<std::string_view> open;  // by name: a window may take others with it
    for (auto* view : the<ViewManager>().getTopViews())
      if (!view->getRow().onMain) open.push_back(view->getRow().name);
    for (auto name : open)
      if (random() % 20 && the<ViewManager>().isOpened(name)) the<ViewManager>().close(name);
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
      case 10:
        if (random() % 10 == 0) fillBag();
        break;
      default: tap();
    }
    step(0.05);
    stayInTheGame();
    takeSent();  // a day's messages would fill the memory
  }
  EXPECT_EQ(errors(), std::vector<std::string>());
}
INSTANTIATE_TEST_SUITE_P(Players, Restless, testing::Range(1u, 7u));

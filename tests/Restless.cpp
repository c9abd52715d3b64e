#include <gtest/gtest.h>

#include <random>

#include "closeall.h"
#include "core/ask/corequestions.h"
#include "core/data/time.h"
#include "core/devtools/memdetect.h"
#include "core/ui/sample.h"
#include "localserver/belongings.h"
#include "localserver/modules.h"
#include "localserver/testclient.h"
#include "localserver/world.h"
#include "oddmessage.h"
#include "platform/draw/pictures.h"
#include "platform/os/clock.h"
#include "platform/widget/painter.h"
#include "platform/widget/screen.h"
#include "presses.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/bagMessages.h"
#include "qngame/shared/world/MainTown.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/world/AI/AIController.h"
#include "qngame/world/Scene/TargetController.h"

static int numberInEnvironment(const char* name, int otherwise) {
  const char* number = std::getenv(name);
  return number ? std::atoi(number) : otherwise;
}

/// A player who does everything at random: opens windows, taps, drags and types anywhere, uses items, lets the character fight, travels,
/// dies, loses the connection, goes back to the login, and sometimes starts the client again.
struct Restless : testing::TestWithParam<unsigned>, TestClient {
  std::mt19937 random{GetParam() + unsigned(numberInEnvironment("RESTLESS_SEED", 0))};
  float upTo(float n) { return float(random() % unsigned(n)); }
  bool oneIn(unsigned n) { return random() % n == 0; }
  static constexpr Job jobs[] = {Warrior, Mage, Taoist};
  Job anyJob() { return jobs[random() % std::size(jobs)]; }
  i64 anyLevel() { return 40 + i64(random() % 1000); }
  void openSomething() {
    auto& views = the<ViewManager>().all();
    const auto any = std::next(views.begin(), long(random() % views.size()));
    constexpr std::string_view leftOut[] = {"HotUpdateView", "HotUpdateTips",   "LoadingView", "LoginView",  // these come before the game
                                            "WaitView",      "AutoConnectView", "Faulty"};                   // these can't be closed
    if (std::ranges::find(leftOut, any->first) == std::end(leftOut)) openSample(any->first);
  }
  void fillBag() {
    if (!session()) return;
    Belongings own(*session());
    constexpr size_t most = 500;  // a package with more items is emptied, as if the player had sold them
    for (auto& [package, stored] : std::map(own.packages()))
      if (stored.size() > most)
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
  void type() {
    constexpr std::string_view texts[] = {"1", "99999999999999999999", "云天", "<img src=x>", "%s", " "};
    if (auto& editor = the<Screen>().editor; editor.isOpen()) editor.type(texts[random() % std::size(texts)]);
    dispatch(Event::KeyReleased{random() % 2 ? escapeKey : enterKey});
  }
  void useSomething() {
    if (!session()) return;
    const auto& packages = Belongings(*session()).packages();
    const auto bag = packages.find(PACKAGE_TYPE_NORMAL);
    if (bag == packages.end() || bag->second.empty()) return;
    const Item& item = std::next(bag->second.begin(), long(random() % bag->second.size()))->second;
    const i64 num = i64(random() % 3);
    const i64 noParameter = 0;
    send<c2s::use_item>(item.item_id, num, noParameter);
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
  Session* session() {  // null while the connection is lost
    const auto& all = getServer().getSessions();
    return all.empty() || !all[0]->inGame ? nullptr : all[0].get();
  }
  /// Gives auto-battle a random order: to fight, but also to gather things, to work on a task or to end.
  void orderAutoBattle() {
    constexpr int states = AI_STATA_GET_DROP + 1;  // this is the last one
    const auto state = AIStata(random() % states);
    the<AIController>().setAIState(state, {.targetId = the<TargetController>().getNearestMonster(), .task_id = i64(100001 + random() % 9)});
  }
  void travelOrDie() {
    if (!session()) return;
    const auto maps = table<MapData>().all();
    if (oneIn(4))
      World(*session()).hurtPlayer(deadly);
    else
      World(*session()).enterMap(maps[random() % maps.size()].id);
  }
  void changeData() {
    if (!session()) return;
    const auto type = ModuleType(1 + random() % 120);
    const i64 key = i64(random() % 120);
    const i64 value = i64(random() % 7);
    if (the<MainPlayData>().getModuleData(type, key) != value) lastData = ::text("module %s %s %s", i64(type), key, value);
    setModule(*session(), type, key, value);
  }
  /// Sends the client a message that no working server would send.
  void sendOddMessage() {
    const auto& known = the<Network>().all();
    const auto& [id, handler] = *std::next(known.begin(), long(random() % known.size()));
    the<Network>().arrived(id, oddMessage(*handler.info, random));
  }
  void changeDay() {
    auto& calendar = getServer().calendar;
    const i64 days = 1 + i64(random() % 10);
    calendar.ahead += double(days * Time::day);
    calendar.openDay += days;
    if (oneIn(5)) {
      ++calendar.mergeCount;
      calendar.mergeDay = 1;
    }
    getServer().sendCalendar();
  }
  void beginAnew() {
    if (oneIn(10))
      restart();
    else
      ask(Ask::onBackLogin{});
    step(upTo(2));
    login(anyJob(), anyLevel());
  }
  /// Enters the game again if the player is at the login, and answers a question that has waited long enough. From any other place, the
  /// client must return to the game by itself within a minute.
  void stayInTheGame() {
    constexpr double patience = 60;
    const double now = the<Clock>().now();
    if (session())
      lastPlayed = now;
    else if (the<ViewManager>().isOpened("LoginView"))
      login(anyJob(), anyLevel());
    else if (the<ViewManager>().isOpened("QuestionView") && now - lastPlayed > patience / 2)
      click("QuestionView", "btnFirst");  // random taps seldom hit this button
    else if (now - lastPlayed > patience)
      throw Error(::text("out of the game for a minute, before%s", namesOfOpenViews()));
  }
  static std::string namesOfOpenViews() {
    std::string names;
    for (auto* view : the<ViewManager>().getTopViews()) names += (view->isShow() ? " " : " hidden:") + std::string(view->getName());
    return names;
  }
  double lastPlayed = 0;
  std::string lastData;  // the last random change by the server, as a command for ./drive
  bool getsOddMessages = false, drawsEachFrame = false;
  /// Draws the screen as in a window, where pictures appear when they are ready.
  void draw() {
    the<Pictures>().worksInBackground = true;
    drawWidgets(the<Screen>().getCanvas(), the<Screen>().getRoot());
  }
  void begin() {
    the<Config>().WEB_KEY = "a key";  // a key, as for players online; nobody answers the web requests
    login(jobs[GetParam() % std::size(jobs)], 40 + 130 * GetParam());
  }
  void move() {
    switch (random() % 24) {
      case 0: openSomething(); break;
      case 1:
      case 2: drag(); break;
      case 3: step(upTo(8)); break;
      case 4: closeMost(); break;
      case 5:
        if (oneIn(10)) line().cut();
        break;
      case 6: orderAutoBattle(); break;
      case 7:
        if (oneIn(5)) travelOrDie();
        break;
      case 8: changeData(); break;
      case 9:
        if (oneIn(20)) beginAnew();
        break;
      case 10:
        if (oneIn(10)) fillBag();
        break;
      case 11: type(); break;
      case 12: useSomething(); break;
      case 13:
        if (getsOddMessages) sendOddMessage();
        break;
      case 14:
        if (oneIn(50)) changeDay();
        break;
      default: tap();
    }
    step(0.05);
    if (drawsEachFrame) draw();
    stayInTheGame();
    takeSent();  // the messages of a whole day would fill the memory
  }
  void rest(double seconds) {
    for (; seconds > 0; --seconds) {
      step(1);
      stayInTheGame();
      takeSent();
    }
  }
  /// Closes windows as players do: by the keyboard or, if that doesn't help, by any widget that can be touched.
  void leaveWindows() {
    constexpr int patience = 300;
    for (int i = 0; i < patience; ++i) {
      BaseView* const front = the<ViewManager>().getFrontWindow();
      if (!front) return;
      if (!front->getRow().isModal()) {  // a page without its window has no closing button
        front->close();
        continue;
      }
      const auto name = front->getName();
      type();  // ends with the escape or the enter key
      step(0.2);
      if (!the<ViewManager>().isOpened(name)) continue;
      tap();
      step(0.2);
      stayInTheGame();
    }
    const auto& views = the<ViewManager>();
    const bool waitsForWeb = views.isOpened("WaitView");
    const bool saysNoWeb = views.isOpened("QuestionView") && text("QuestionView", "lab").find("网络异常") != std::string::npos;
    if (!waitsForWeb && !saysNoWeb) report("leaving", Error(::text("no way out of%s", namesOfOpenViews())));
  }
  using InUse = std::array<size_t, 4>;  // timers, listeners, widgets and bytes
  /// Goes to the town and closes all windows. Returns what is still in use then.
  InUse closeAllAndCount() {
    while (!session()) rest(1);
    World(*session()).enterMap(mainTown);
    leaveWindows();
    the<ViewManager>().forgetWaiting();
    for (int i = 0; i < 3; ++i) {  // a window that closes may open another one
      closeAll();
      step(1);
    }
    return {the<TimerManager>().getTimerCount(), the<EventBus>().getListenerCount(), countWidgets(the<Screen>().getRoot()),
            Memdetect::heapInUse()};
  }
  /// Closes nearly all windows. Questions and the main screen stay, since no player can close them.
  void closeMost() {
    std::vector<std::string_view> open;  // names, not pointers, since a window may close others
    for (auto* view : the<ViewManager>().getTopViews())
      if (!view->getRow().onMain && view->getName() != "QuestionView") open.push_back(view->getRow().name);
    for (auto name : open)
      if (!oneIn(20) && the<ViewManager>().isOpened(name)) the<ViewManager>().close(name);
  }
};
TEST_P(Restless, causesNoError) {
  begin();
  const int moves = numberInEnvironment("RESTLESS_MOVES", 600);
  for (int i = 0; i < moves && errors().empty(); ++i) {
    SCOPED_TRACE(i);
    move();
  }
  EXPECT_EQ(errors(), std::vector<std::string>())
      << "the player met an error after the server had changed something at random: " << lastData;
}
INSTANTIATE_TEST_SUITE_P(Players, Restless, testing::Range(1u, 7u));

/// However long a player plays, the client must not use more and more memory, and players must be able to close every window. A test of a
/// whole day, in which the server also sends odd messages, takes some minutes and prints a line for each hour:
///   RESTLESS_HOURS=24 RESTLESS_SEED=7 build/sanitizers/tests --gtest_filter='*RestlessDay*/0'
using RestlessDay = Restless;
TEST_P(RestlessDay, usesNoMoreMemoryWithTime) {
  const int wanted = numberInEnvironment("RESTLESS_HOURS", 0);
  const bool isLong = wanted != 0;
  const int hours = isLong ? wanted : 2;
  const int movesAnHour = numberInEnvironment("RESTLESS_MOVES", isLong ? 3000 : 100);
  getsOddMessages = drawsEachFrame = isLong;
  bringArt();
  begin();
  std::optional<InUse> first;
  for (int hour = 0; hour < hours; ++hour) {
    for (int i = 0; i < movesAnHour; ++i) move();
    rest(isLong ? Time::hour : Time::minute);
    const InUse now = closeAllAndCount();
    if (!first) first = now;
    constexpr size_t most = 3;  // times as much as after the first hour, since some maps need more memory than others
    for (size_t i = 0; i < now.size(); ++i)
      EXPECT_LE(now[i], most * (*first)[i]) << std::array{"timers", "listeners", "widgets", "bytes"}[i];
    EXPECT_EQ(errors(), std::vector<std::string>()) << "in hour " << hour;
    errors().clear();
    if (isLong) std::cout << ::text("%s: %s timers, %s listeners, %s widgets, %s bytes", hour, now[0], now[1], now[2], now[3]) << std::endl;
  }
}
INSTANTIATE_TEST_SUITE_P(Jobs, RestlessDay, testing::Range(0u, 3u));

#include <gtest/gtest.h>

#include "core/data/gamedata.h"
#include "core/run/async.h"
#include "core/run/loader.h"
#include "localserver/testclient.h"

namespace s2c {
struct news_for_tests {};
}  // namespace s2c
namespace Ask {
struct isUnfinished {
  using Answer = bool;
};
}  // namespace Ask

namespace {
// The controllers below exist in every run of this program. Each switch makes some of them fail.
bool failsToStart = false, failsToBeMade = false, startsTimersTooEarly = false;
std::vector<std::string> calls;  // the calls that the controllers have received, in their order
struct First : BaseController {
  void init() override { calls.push_back("init"); }
  void gameStartCallback() override {
    if (failsToStart) throw Error("first can't start");
  }
  void reconnect() override { calls.push_back("first back"); }
  void reset() override { calls.push_back("first reset"); }
  void reStartGame() override { calls.push_back("first restarts"); }
  ~First() override { calls.push_back("first gone"); }
};
struct Second : BaseController {
  void gameStartCallback() override { calls.push_back("second started"); }
  void reconnect() override { calls.push_back("second back"); }
  ~Second() override { calls.push_back("second gone"); }
};
struct Fragile {};
const Service<Fragile> fragile{Life::Game, 50, [](Run& run) {
                                 if (failsToBeMade) throw Error("no such table");
                                 run.add<Fragile>();
                               }};
/// A controller whose constructor fails after it has registered for messages and questions.
struct Unfinished : BaseController {
  Unfinished() {
    receive<&Unfinished::hear>();
    replies<&Unfinished::answer>(this);
    if (failsToBeMade) throw Error("no such row");
  }
  void hear(const s2c::news_for_tests&) { calls.push_back("news"); }
  bool answer(const Ask::isUnfinished&) { return true; }
};
const Controller<Unfinished> unfinished{997};
struct Ticking : BaseController {
  Ticking() {
    if (startsTimersTooEarly) startedByConstructor = every(1, [] {});
  }
  void init() override {
    if (startsTimersTooEarly) startedByInit = every(1, [] {});
  }
  Timer startedByConstructor, startedByInit;
};
const Controller<Ticking> ticking{996};

const Controller<Second> second{999};
const Controller<First> first{998};

struct GameTest : testing::Test, TestClient {
  GameTest() { calls.clear(); }
  std::vector<std::string> takeCalls() { return std::exchange(calls, {}); }
};
using Calls = std::vector<std::string>;
}  // namespace

TEST_F(GameTest, controllersRunInOrderAndAFailureStopsNoOther) {
  the<Game>().reconnect();
  EXPECT_EQ(takeCalls(), Calls({"first back", "second back"}));
  the<Game>().leaveScene();
  EXPECT_EQ(takeCalls(), Calls({"first reset"}));
  failsToStart = true;
  dispatch(Event::GAME_START{});
  step(0.1);
  failsToStart = false;
  EXPECT_EQ(takeCalls(), Calls({"second started"}));
  ASSERT_EQ(errors().size(), 1u);
  EXPECT_EQ(errors()[0], "First: first can't start");
  errors().clear();
}

TEST_F(GameTest, aRestartTakesPlaceAfterTheFrame) {
  TimerManager* old = &the<TimerManager>();
  Timer restarting(
      0.01,
      [&] {
        the<Game>().restart();
        EXPECT_EQ(old, &the<TimerManager>());  // the old run continues until its callbacks have ended
      },
      1);
  the<GameData>().account = "old";
  the<ViewManager>().open("EnhancedSuitView");
  step(0.05);
  EXPECT_EQ(takeCalls(), Calls({"first restarts", "second gone", "first gone"}));
  EXPECT_EQ(the<GameData>().account, "");
  EXPECT_EQ(takeCalls(), Calls()) << "the logo is shown for a second";
  step(1.1);
  EXPECT_EQ(takeCalls(), Calls({"init"}));
  EXPECT_FALSE(the<ViewManager>().getOpenedUI("EnhancedSuitView"));
}

TEST_F(GameTest, timeInTheBackgroundDoesNotCount) {
  double away = 0;
  struct Listener : Owner {
    double& away;
    explicit Listener(double& away) : away(away) { listen<&Listener::back>(); }
    void back(const Event::EnterForeground& e) { away = e.away; }
  } listener(away);
  const double before = the<TimerManager>().getCurrentTime();
  the<Game>().applicationWillEnterForeground();  // has no effect, since the application isn't in the background
  the<Game>().applicationDidEnterBackground();
  step(61);
  the<Game>().applicationWillEnterForeground();
  EXPECT_NEAR(away, 61, 1e-6);
  step(0.05);
  EXPECT_NEAR(the<TimerManager>().getCurrentTime() - before, 0.05, 1e-6);
}

/// Timers end with a logout, but controllers are created only once. A timer that starts with its controller would run for the first player,
/// and not for the next.
TEST_F(GameTest, aTimerStartedWithItsControllerIsReported) {
  startsTimersTooEarly = true;
  restart();
  startsTimersTooEarly = false;
  const auto reports = std::exchange(errors(), {});
  ASSERT_EQ(reports.size(), 2u);  // for a timer of the constructor, and one of init()
  for (auto& line : reports) EXPECT_TRUE(line.starts_with("Ticking: a timer was started while its controller was created")) << line;
}
TEST_F(GameTest, aServiceThatFailsIsReportedAndTheOthersStart) {
  failsToBeMade = true;
  restart();
  failsToBeMade = false;
  EXPECT_FALSE(maybe<Fragile>());
  EXPECT_TRUE(maybe<ViewManager>());
  EXPECT_EQ(std::exchange(errors(), {}), std::vector<std::string>({"Fragile: no such table", "Unfinished: no such row"}));
  EXPECT_FALSE(ask(Ask::isUnfinished{}));
  server(s2c::news_for_tests{});
  EXPECT_EQ(errors().size(), 1u) << "nobody receives the message, as its controller has failed; that should be reported";
  errors().clear();
}

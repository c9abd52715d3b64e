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
bool failing = false;
std::vector<std::string> told;  // filled by the controllers below, which exist in every run of this program
struct First : BaseController {
  void init() override { told.push_back("init"); }
  void gameStartCallback() override {
    if (failing) throw Error("first can't start");
  }
  void reconnect() override { told.push_back("first back"); }
  void reset() override { told.push_back("first reset"); }
  void reStartGame() override { told.push_back("first restarts"); }
  ~First() override { told.push_back("first gone"); }
};
struct Second : BaseController {
  void gameStartCallback() override { told.push_back("second started"); }
  void reconnect() override { told.push_back("second back"); }
  ~Second() override { told.push_back("second gone"); }
};
bool broken = false;
struct Fragile {};
const Service<Fragile> fragile{Life::Game, 50, [](Run& run) {
                                 if (broken) throw Error("no such table");
                                 run.add<Fragile>();
                               }};
/// A controller whose constructor fails after it has registered for messages and questions.
struct Unfinished : BaseController {
  Unfinished() {
    receive<&Unfinished::hear>();
    replies<&Unfinished::answer>(this);
    if (broken) throw Error("no such row");
  }
  void hear(const s2c::news_for_tests&) { told.push_back("news"); }
  bool answer(const Ask::isUnfinished&) { return true; }
};
const Controller<Unfinished> unfinished{997};
bool early = false;
struct Ticking : BaseController {
  Ticking() {
    if (early) built = every(1, [] {});
  }
  void init() override {
    if (early) ready = every(1, [] {});
  }
  Timer built, ready;
};
const Controller<Ticking> ticking{996};

const Controller<Second> second{999};
const Controller<First> first{998};

struct GameTest : testing::Test, TestClient {
  GameTest() { told.clear(); }
  std::vector<std::string> heard() { return std::exchange(told, {}); }
};
using Told = std::vector<std::string>;
}  // namespace

TEST_F(GameTest, controllersRunInOrderAndAFailureStopsNoOther) {
  the<Game>().reconnect();
  EXPECT_EQ(heard(), Told({"first back", "second back"}));
  the<Game>().leaveScene();
  EXPECT_EQ(heard(), Told({"first reset"}));
  failing = true;
  dispatch(Event::GAME_START{});
  step(0.1);
  failing = false;
  EXPECT_EQ(heard(), Told({"second started"}));
  ASSERT_EQ(errors().size(), 1u);
  EXPECT_EQ(errors()[0], "First: first can't start");
  errors().clear();
}

TEST_F(GameTest, aRestartTakesPlaceAfterTheFrame) {
  TimerManager* old = &the<TimerManager>();
  Timer asks(
      0.01,
      [&] {
        the<Game>().restart();
        EXPECT_EQ(old, &the<TimerManager>());  // the old run continues until its callbacks have ended
      },
      1);
  the<GameData>().account = "old";
  the<ViewManager>().open("EnhancedSuitView");
  step(0.05);
  EXPECT_EQ(heard(), Told({"first restarts", "second gone", "first gone"}));
  EXPECT_EQ(the<GameData>().account, "");
  EXPECT_TRUE(the<Loader>().isLoading());
  step(0.05);
  EXPECT_EQ(heard(), Told({"init"}));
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

/// Timers end with a logout, but controllers are created only once. Such a timer would run for the first player, and not for the next.
TEST_F(GameTest, aTimerStartedWithItsControllerIsReported) {
  early = true;
  restart();
  early = false;
  const auto reports = std::exchange(errors(), {});
  ASSERT_EQ(reports.size(), 2u);
  for (auto& line : reports) EXPECT_TRUE(line.starts_with("Ticking: a timer was started while its controller was created")) << line;
}
TEST_F(GameTest, aServiceThatFailsIsReportedAndTheOthersStart) {
  broken = true;
  restart();
  broken = false;
  EXPECT_FALSE(maybe<Fragile>());
  EXPECT_TRUE(maybe<ViewManager>());
  EXPECT_EQ(std::exchange(errors(), {}), std::vector<std::string>({"Fragile: no such table", "Unfinished: no such row"}));
  EXPECT_FALSE(ask(Ask::isUnfinished{}));
  server(s2c::news_for_tests{});
  EXPECT_EQ(errors().size(), 1u);  // the controller that has failed doesn't receive the message
  errors().clear();
}

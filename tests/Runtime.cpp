#include <gtest/gtest.h>

#include <numeric>

#include "base/log.h"
#include "base/numbered.h"
#include "core/data/bits.h"
#include "core/path/resmanager.h"
#include "core/run/async.h"
#include "core/run/pool.h"
#include "core/run/queuemanager.h"
#include "core/run/statemachine.h"
#include "localserver/belongings.h"
#include "localserver/testclient.h"

namespace {
struct Runtime : testing::Test, TestClient {
  TimerManager& timers = the<TimerManager>();
  void updates(int count, double delta) {
    for (int i = 0; i < count; ++i) timers.update(delta);
  }
};
struct Ping {
  int n = 0;
};
struct Pong {};
struct Seat : Registered<Seat> {
  Seat(int number, std::string_view name) : Registered(number), name(name) {}
  std::string_view name;
};
const Seat seats[] = {{1, "first"}, {2, "second"}, {2, "latecomer"}, {3, "third"}};
struct ThirdPings : Owner {
  ThirdPings() {
    on<Ping, 3, &ThirdPings::count>();
    on<Ping, 3, &ThirdPings::add>();
  }
  void count() { ++calls; }
  void add(const Ping& p) { sum += p.n; }
  int calls = 0, sum = 0;
};
/// Counts events, and calls `onEach`, if the test has set it, with the number of each event.
struct Ear : Owner {
  std::function<void(int)> onEach;
  int count = 0;
  void hear() { listen<&Ear::onPing>(); }
  void onPing(const Ping& p) {
    ++count;
    if (onEach) onEach(p.n);
  }
};
}  // namespace

// timers

TEST_F(Runtime, aTimerRunsWhenItsTimeIsExceededAndNeverDrifts) {
  int seconds = 0, every = 0, thrice = 0;
  const Timer a(1, [&] { ++seconds; });
  const Timer b(0.01, [&] { ++every; });
  const Timer c(0.25, [&] { ++thrice; }, 3);
  updates(4, 0.25);
  EXPECT_EQ(seconds, 0);  // the time is reached, but not exceeded
  updates(1, 0.25);
  EXPECT_EQ(seconds, 1);
  updates(3, 0.25);
  EXPECT_EQ(seconds, 1);
  updates(1, 0.25);
  EXPECT_EQ(seconds, 2);
  EXPECT_EQ(every, 9);  // at most one call per update, however many periods have passed
  EXPECT_EQ(thrice, 3);
}
TEST_F(Runtime, timersWithExtremeTimesNeverRunTwiceInAFrame) {
  for (const double never : {99999999999., 1e300, std::numeric_limits<double>::infinity()}) {
    int fired = 0;
    const Timer timer(never, [&] { ++fired; });
    updates(3, 1e6);
    EXPECT_EQ(fired, 0) << never;
  }
  for (const double past : {0., -5., -1e300, std::nan("")}) {
    int fired = 0;
    Timer timer;
    const std::function<void()> startAgain = [&] {
      const auto fire = [&] {
        ++fired;
        startAgain();
      };
      timer = Timer(past, fire, 1);
    };
    startAgain();
    updates(3, 0.05);
    EXPECT_EQ(fired, 3) << past;
  }
}
/// Despite its name, delayToNextFrame() skips the next update: the call runs in the one after it.
TEST_F(Runtime, aNextFrameCallRunsTwoUpdatesLater) {
  std::vector<i64> ran;
  timers.delayToNextFrame([&] {
    ran.push_back(timers.getCurrentFrame());
    timers.delayToNextFrame([&] { ran.push_back(timers.getCurrentFrame()); });
  });
  const i64 asked = timers.getCurrentFrame();
  updates(5, 0.05);
  EXPECT_EQ(ran, List({asked + 2, asked + 4}));
}
TEST_F(Runtime, timersMayRemoveAddAndFailWhileTheyRun) {
  std::string log;
  std::optional<Timer> removed, added;
  const Timer removes(
      0.01,
      [&] {
        log += 'r';
        removed.reset();
      },
      1);
  removed.emplace(0.01, [&] { log += '!'; });
  const Timer fails(0.01, [&] {
    log += 'f';
    throw Error("broken");  // ends the timer, which would otherwise run at each update
  });
  const Timer adds(
      0.01,
      [&] {
        log += 'a';
        added.emplace(0, [&] { log += 'n'; }, 1);
      },
      1);
  updates(3, 0.05);
  EXPECT_EQ(log, "rfan");
  EXPECT_EQ(std::exchange(errors(), {}), std::vector<std::string>({"timer: broken"}));
}
TEST_F(Runtime, endingAnOldTimerLeavesANewOneRunning) {
  std::optional<Timer> old(std::in_place, 0.01, [] {}, 1);
  updates(2, 0.05);
  int fired = 0;
  const Timer young(0.01, [&] { ++fired; });  // the new timer may use the old one's place
  EXPECT_FALSE(*old);
  old.reset();
  updates(1, 0.05);
  EXPECT_EQ(fired, 1);
}

// events

TEST_F(Runtime, listenersForOneValueReceiveNoOther) {
  ThirdPings third;
  for (int n : {1, 3, 4, 3}) dispatch(Ping{n});
  EXPECT_EQ(std::pair(third.calls, third.sum), std::pair(2, 6));
}
TEST_F(Runtime, handlersMayComeGoDispatchAndFailDuringAnEvent) {
  Ear first, failing, removed, added;
  for (Ear* e : {&first, &failing, &removed}) e->hear();
  bool isFirstEvent = true;
  first.onEach = [&](int n) {
    removed.release();
    if (!isFirstEvent) return;
    isFirstEvent = false;
    added.hear();
    dispatch(Ping{n + 1});
  };
  failing.onEach = [](int) { throw Error("broken"); };
  dispatch(Ping{1});
  EXPECT_EQ(removed.count, 0);  // this handler was removed during the event, so it didn't receive it
  EXPECT_EQ(failing.count, 1);  // this handler has failed, so it isn't called again
  EXPECT_EQ(added.count, 0);    // a handler that is added during an event receives no other in the same frame, either
  step(0.05);
  dispatch(Ping{2});
  EXPECT_EQ(added.count, 1);
  EXPECT_EQ(first.count, 3);
  EXPECT_EQ(std::exchange(errors(), {}), std::vector<std::string>({"Ping: broken"}));
}
TEST_F(Runtime, anErrorIsLoggedEachTimeAndUploadedOnce) {
  std::vector<std::string> uploads, logged;
  the<Log>().also = [&](auto, auto line) { logged.emplace_back(line); };
  const auto fail = [] { throw Error("lost"); };
  const auto upload = [&](const std::string& report) { uploads.push_back(report); };
  the<ErrorLog>().upload = upload;
  for (int i = 0; i < 2; ++i) protect("test", fail);
  EXPECT_EQ(errors().size(), 2u);
  ASSERT_EQ(uploads.size(), 1u);
  EXPECT_EQ(logged, (std::vector<std::string>{uploads[0], "test: lost"}));
  EXPECT_TRUE(uploads[0].starts_with("\n\ttest: lost\n"));
  EXPECT_NE(uploads[0].find("Runtime.cpp:"), std::string::npos) << uploads[0];
  for (auto* end : {"here", "there"}) protect("test", [&] { throw Error(std::string(100, '-') + end); });
  EXPECT_EQ(uploads.size(), 2u) << "errors that begin alike should be uploaded once";
  EXPECT_NE(logged.back().find("there\n"), std::string::npos) << "an error that only begins like an earlier one must be in the log";
  the<Log>().also = nullptr;
  restart();
  the<ErrorLog>().upload = upload;
  protect("test", fail);
  EXPECT_EQ(uploads.size(), 3u) << "after a restart, the same error should be uploaded again";
  errors().clear();
}
/// A page may read a missing entry in each frame. The log takes that once, but also the same mistake elsewhere.
TEST_F(Runtime, aMissingEntryIsReportedOnceFromEachPlace) {
  const List prizes;
  const Found<Ping> ping;
  for (int frame = 0; frame < 3; ++frame) {
    protect("page", [&] { nth(prizes, 1); });
    protect("page", [&] { nth(prizes, 1); });
    protect("another page", [&] { EXPECT_EQ(ping->n, 1); });
  }
  const std::string empty = "page: a list with 0 entries has no entry 1 (the first is 1)";
  EXPECT_EQ(std::exchange(errors(), {}), (std::vector<std::string>{empty, empty, "another page: no such Ping"}));
}
/// Limits and prices come from tables, which may have any numbers.
TEST_F(Runtime, impossibleLimitsAndPricesDoNoHarm) {
  EXPECT_EQ(within(5, 0, -1), 0);
  EXPECT_EQ(within(-5, 0, -1), 0);
  EXPECT_EQ(timesPaid(100, 0), 0);
  EXPECT_EQ(timesPaid(100, -7), 0);
}
TEST_F(Runtime, aFailedUploadIsReportedOnce) {
  int uploads = 0;
  the<ErrorLog>().upload = [&](const std::string&) {
    ++uploads;
    throw Error("no connection");
  };
  protect("test", [] { throw Error("lost"); });
  EXPECT_EQ(uploads, 2);  // the error, and the reason why it couldn't be uploaded
  errors().clear();
}

static i64 withoutEnd(i64 n) {
  volatile i64 own = n + 1;  // read after the call, so that the compiler doesn't turn this into a loop
  return own ? withoutEnd(own) + own : 0;
}
/// Damages the heap, so that the next allocation crashes while it holds the heap's lock.
static void breakHeap() {
  constexpr size_t large = 5000;  // the heap would only keep small blocks aside, for the next request of the same size
  std::array<char* volatile, 100> pieces;
  for (auto& piece : pieces) piece = new char[large];
  for (size_t i = 0; i < pieces.size(); i += 2) {
    delete[] pieces[i];
    std::fill_n(pieces[i], large, 'x');
  }
  for (auto& piece : pieces) piece = new char[large];
}
TEST(Faults, thatEndTheProgramSayWhereTheyWere) {
  EXPECT_DEATH(std::abort(), "Aborted\n.*Runtime.cpp:");
  EXPECT_DEATH(withoutEnd(0), "Segmentation fault\n.*Runtime.cpp:");
  EXPECT_DEATH(breakHeap(), "Runtime.cpp:|AddressSanitizer");
}

// coroutines

TEST_F(Runtime, coroutinesPauseAndContinue) {
  std::string log;
  bool open = false;
  auto& async = the<Async>();
  const std::string longText(100, 'x');  // a copy of a short text could still look intact after it has been destroyed
  async.run([&, captured = longText]() -> Async::Task {
    log += 'a';
    co_await Async::waitTime(1);
    EXPECT_EQ(captured, longText) << "the coroutine has lost what its function had captured";
    log += 'b';
    co_await Async::waitCondition([&] { return open; });
    log += 'c';
  });
  const auto stopped = async.run([&]() -> Async::Task {
    for (;; co_await Async::pause()) log += '.';
  });
  EXPECT_EQ(log, "a.");
  for (int i = 0; i < 4; ++i) async.update(0.25);
  EXPECT_EQ(log, "a....b.");  // the first coroutine continues in the fourth update
  async.stop(stopped);
  async.update(0.25);
  open = true;
  async.update(0.25);
  EXPECT_EQ(log, "a....b.c");
  async.update(0.25);
  EXPECT_EQ(async.count(), 0u);
  EXPECT_THROW(async.run([]() -> Async::Task {
    throw Error("at once");
    co_return;
  }),
               Error);
}

// small tools

/// Each number holds 32 flags. The lowest bit of the first number is flag 1.
TEST(Bits, aChangedNumberReportsItsFlags) {
  std::string log;
  bitNew flags([&](i64 key, bool on) { log += text("%s%s ", on ? "+" : "-", key); });
  flags.setNums({5});
  flags.setNums({6, 1});
  flags.setNums({i64(1) << 31});  // the second number, with flag 33, stays as it was
  EXPECT_EQ(log, "+3 +1 +2 -1 +33 +32 -3 -2 ");
  EXPECT_TRUE(flags.getBits(32) && flags.getBits(33));
  EXPECT_FALSE(flags.getBits(0) || flags.getBits(1) || flags.getBits(65) || flags.getBits(-31));
}
TEST(StateMachines, callTheirStatesInOrder) {
  std::string log;
  struct Named : State {
    std::string& log;
    char name;
    Named(std::string& log, char name) : log(log), name(name) {}
    void onEnter(const List& param) override { log += text("%s(%s) ", std::string(1, name), param.size()); }
    void onLeave(int next) override { log += text("%s>%s ", std::string(1, name), next); }
    bool canChangeTo(int wanted) override { return wanted != 3; }
  };
  StateMachine machine;
  for (auto [id, name] : {std::pair(1, 'a'), {2, 'b'}, {3, 'c'}}) machine.addState(id, std::make_unique<Named>(log, name));
  EXPECT_THROW(machine.addState(2, std::make_unique<State>()), Error);
  EXPECT_TRUE(machine.changeState(1, {7, 8}) && machine.changeState(2));
  EXPECT_TRUE(machine.changeState(9));  // there is no such state, so the current one stays
  EXPECT_FALSE(machine.changeState(3));
  EXPECT_EQ(machine.getCurStateID(), 2);
  EXPECT_EQ(machine.getPreStateID(), 1);
  machine.changeStateForce(3);
  EXPECT_EQ(log, "a(2) a>2 b(0) b>3 c(0) ");
}
TEST(Pools, returnTheLatestFreeObjectFirst) {
  int made = 0;
  CollectPool<int> pool([&] { return std::make_unique<int>(++made); }, [](int& i) { i = -i; }, 3);
  EXPECT_EQ(pool.getItemNum(), 3u);
  int& one = pool.create();
  int& latest = pool.create();
  pool.free(one);
  pool.free(latest);
  EXPECT_EQ(&pool.create(), &latest);
  EXPECT_EQ(pool.getFreeNum(), 2u);
  EXPECT_LT(latest, 0);  // the pool has reset this object by i = -i
}

// files

TEST_F(Runtime, queuesKeepTheirOrderAfterARestart) {
  const auto queue = [] { return &the<QueueManager>(); };
  const std::string odd = "it's; DROP TABLE queue";
  queue()->push("q", "a");
  queue()->push(odd, "x");
  queue()->push("q", "b");
  restart();
  queue()->push("q", "c");
  std::string order;
  while (const auto value = queue()->pop("q")) order += *value;
  EXPECT_EQ(order, "abc");
  EXPECT_EQ(queue()->pop(odd), "x");
}
TEST_F(Runtime, mapsSayWherePlayersCanWalk) {
  const auto& map = the<ResManager>().getMapConfigData(1001);
  EXPECT_EQ(&map, &the<ResManager>().getMapConfigData(1001));
  EXPECT_EQ(map.mapWidth, 84);
  EXPECT_EQ(map.mapHeight, 108);
  EXPECT_TRUE(map.isTileCanWalk(2, 2));
  for (auto [x, y] : {std::pair<i64, i64>(0, 0), {-1, 5}, {5, -1}, {map.mapWidth, 5}, {5, map.mapHeight}})
    EXPECT_FALSE(map.isTileCanWalk(x, y)) << x << "," << y;
  EXPECT_THROW(the<ResManager>().getMapConfigData(7), Error);
}

TEST(Parts, aDestroyedPartLeavesTheList) {
  const auto others = Seat::inOrder();
  auto guest = std::make_unique<const Seat>(4, "guest");
  const Seat lateGuest{5, "late guest"};
  guest.reset();
  EXPECT_EQ(Seat::inOrder().size(), others.size() + 1);
  EXPECT_EQ(Seat::inOrder().back(), &lateGuest);
}
/// Parts that are created later must be called, too, and parts that have ended must not.
TEST(Parts, aLocalPartIsCalledWhileItExists) {
  static int calls;
  calls = 0;
  TestClient c;
  c.login();
  Belongings own(c.session());
  own.give(Diamond, 1);
  {
    const OnGain guest{[](Session&, i64, i64) { ++calls; }};
    own.give(Diamond, 1);
  }
  own.give(Diamond, 1);
  EXPECT_EQ(calls, 1);
}
TEST(Parts, aTakenNumberIsReportedWithAFreeOne) {
  try {
    numbered<Seat>();
    FAIL();
  } catch (const Error& e) {
    const std::string_view said = e.what();
    for (auto word : {"second", "latecomer", "number 2", "such as 4"}) EXPECT_NE(said.find(word), said.npos) << said;
  }
}

#include "core/data/time.h"
#include "playing.h"
#include "qngame/shared/common/Ask.h"
#include "qngame/shared/world/ActivityData.h"

namespace {
struct Activities : Playing {
  /// On a server that has been open for ten days; 2026-12-23 is a Wednesday.
  std::vector<i64> runningAt(i64 date) {
    getServer().calendar.set(date);
    getServer().sendCalendar();
    step(0.1);
    std::vector<i64> running;
    for (i64 id : {12, 16, 18, 20, 59})
      if (ask(Ask::getActIsOpen{id})) running.push_back(id);
    return running;
  }
};
}  // namespace

TEST_F(Activities, beginAndEndByTheClock) {
  using Ids = std::vector<i64>;
  getServer().calendar.set(20261223'200500);
  login();
  EXPECT_TRUE(ask(Ask::getActIsOpen{59}));  // it began before the login
  struct Case {
    i64 date;
    Ids running;
  };
  for (auto& c : {Case{20261223'095959, {}},
                  {20261223'140000, {12, 20}},
                  {20261223'143000, {20}},
                  {20261223'200000, {16, 20, 59}},
                  {20261223'201500, {20}},
                  {20261224'200500, {20}},
                  {20261227'204000, {18, 20}}})
    EXPECT_EQ(runningAt(c.date), c.running) << c.date;
  getServer().calendar.mergeCount = 1, getServer().calendar.mergeDay = 10;  // then the city is fought for by several servers
  EXPECT_EQ(runningAt(20261227'204100), (Ids{18, 20}));
}

#include "core/data/time.h"
#include "othertables.h"
#include "platform/draw/richtext.h"
#include "qngame/events/ActManager/testHall.h"

/// A row of goods can begin on a day of the server and end on one since its merge. It must not close before, as it would if both days were
/// counted from the server's opening.
TEST_F(OwnersHall, aRowOfGoodsMayEndAfterTheMerge) {
  ASSERT_TRUE(changeTable("ActivityConf_900000240.table", "merge_times = 0, end_merge_times = 0, startDay = 8, endDay = 14",
                          "merge_times = 0, end_merge_times = 1, startDay = 8, endDay = 9"));
  login(Warrior, 300);
  constexpr i64 trialPacks = 115;
  const auto daysLeft = [&] {  // with today; 0 if the page is closed
    const Act& act = *hall.findAct(badgeOf(trialPacks));
    return act.open ? Time::daysBetween(act.player->now(), act.end) : 0;
  };
  beDay(7);
  EXPECT_EQ(daysLeft(), 0);
  beDay(60);
  EXPECT_GT(daysLeft(), 0) << "the server hasn't been merged yet";
  for (auto [day, left] : {std::pair<i64, i64>{1, 9}, {9, 1}, {10, 0}}) {
    beDay(day, oneMerge);
    EXPECT_EQ(daysLeft(), left) << day;
  }
}

#include "qngame/events/ActManager/pages/DiceBoard/DiceBoard.h"

#include "qngame/events/ActManager/testHall.h"

/// Another server than the local one may count on from the last cell, so that 30 is followed by 2.
TEST_F(Hall, figureStopsAtTheLastCellBeforeItGoesOnFromTheStart) {
  constexpr i64 dice = 110, points = 61, cell = 63;
  constexpr double longestWalk = 9;
  beDay(22);
  const auto serverSends = [this](i64 key, i64 value) {
    setModule(session(), MODULE_TYPE_FOURTH_WEEK_EVENT, key, value);
    step(longestWalk);
  };
  serverSends(cell, 30);
  go(dice);
  serverSends(cell, 2);
  EXPECT_TRUE(isOpen("ActSubType_20_bestTip")) << "the last cell has the great prize";
  the<ViewManager>().close("ActSubType_20_bestTip");
  EXPECT_EQ(text("ActSubType_110", "btnBuy"), "下一层");
  serverSends(points, 1000);
  EXPECT_FALSE(isOpen("ActSubType_20_bestTip"));
  EXPECT_EQ(text("ActSubType_110", "btnBuy"), "摇一摇");
}

#include "localserver/recharge.h"
#include "qngame/events/ActManager/testHall.h"

TEST_F(Hall, anEggShowsItsPrizeWhenTheShellHasFallen) {
  beDay(15);
  recharge(session(), 107);
  go(20);
  const auto isSeen = [this] { return widget("ActSubType_20", "eggList.3.itemParent").visible; };
  const auto left = text("ActSubType_20", "releaseStr");
  click("ActSubType_20", "eggList.3");
  step(0.3);
  EXPECT_FALSE(isSeen());
  step(1);
  EXPECT_TRUE(isSeen());
  EXPECT_NE(text("ActSubType_20", "releaseStr"), left);
}

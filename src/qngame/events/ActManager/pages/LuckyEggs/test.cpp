#include "heldline.h"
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
TEST_F(Hall, aSmashedEggStaysSoUntilTheAnswerComes) {
  beDay(15);
  recharge(session(), 107);
  go(20);
  const auto picture = [this] { return std::string(widget("ActSubType_20", "eggList.3.eggItem").picture); };
  const auto whole = picture();
  {
    const HeldLine line;
    click("ActSubType_20", "eggList.3");
    step(0.9);
    EXPECT_NE(picture(), whole);
  }
  step(0.2);
  EXPECT_TRUE(widget("ActSubType_20", "eggList.3.itemParent").visible);
}

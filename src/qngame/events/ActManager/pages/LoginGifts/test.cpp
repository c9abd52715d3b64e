#include "qngame/events/ActManager/testHall.h"

TEST_F(Hall, missedGiftIsLostAndNewOneLightsTheBadge) {
  beDay(1, 1);
  go(23);
  constexpr i64 badge = badgeOf(23);
  EXPECT_TRUE(hall.check_red_dot(badge));
  click("ActSubType_23", "taskList.0.btnGet");
  step(0.2);
  EXPECT_FALSE(hall.check_red_dot(badge));
  getServer().calendar.ahead += Time::day;  // midnight passes
  beDay(2, 1);
  EXPECT_TRUE(hall.check_red_dot(badge));
  click("ActSubType_23", "dayList.0");
  EXPECT_EQ(text("ActSubType_23", "taskList.0.btnGet"), "已领取");
  EXPECT_EQ(text("ActSubType_23", "taskList.1.btnGet"), "已错过");
}

/*
 * Takes the free gift of the first day, lets midnight pass and checks that the badge lights again,
 * while the first day's unpaid gift is lost.
 */
#include "qngame/events/ActManager/testHall.h"

TEST_F(Hall, missedGiftIsLostAndNewOneLightsTheBadge) {
  beDay(1, oneMerge);
  go(23);
  constexpr i64 badge = badgeOf(23);
  constexpr std::string_view freeGift = "taskList.0.btnGet", giftForPayment = "taskList.1.btnGet";
  EXPECT_TRUE(hall.check_red_dot(badge));
  click("ActSubType_23", freeGift);
  step(0.2);
  EXPECT_FALSE(hall.check_red_dot(badge));
  getServer().calendar.ahead += Time::day;  // midnight passes
  beDay(2, oneMerge);
  EXPECT_TRUE(hall.check_red_dot(badge));
  // Rows count from 0, so this tab is day 1.
  click("ActSubType_23", "dayList.0");
  EXPECT_EQ(text("ActSubType_23", freeGift), "已领取");
  EXPECT_EQ(text("ActSubType_23", giftForPayment), "已错过");
}

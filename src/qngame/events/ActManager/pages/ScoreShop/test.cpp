/*
 * Buys the first ware of the points shop: its price of 100 leaves 50 of 150 points, and its count
 * of exchanges goes from 0 to 1.
 */
#include "qngame/events/ActManager/testHall.h"

TEST_F(Hall, pointsBuyPrizes) {
  constexpr i64 shop = 121;
  beDay(12);  // the shop is open
  go(shop);
  constexpr i64 score = 1, exchanged = 11;
  setModule(session(), MODULE_TYPE_MONSTER_HUNTER, score, 150);
  step(0.1);
  EXPECT_NE(text("ActSubType_53", "lab_wbc").find("我的积分"), std::string::npos);
  click("ActSubType_53", "list.0.btn");
  step(0.2);
  EXPECT_EQ(moduleValue(session(), MODULE_TYPE_MONSTER_HUNTER, exchanged), 1);
  EXPECT_EQ(moduleValue(session(), MODULE_TYPE_MONSTER_HUNTER, score), 50);
}

/*
 * Exchanges the third row three times, and checks that it moves to the top only when the page is
 * reopened.
 */
#include "qngame/events/ActManager/testHall.h"

TEST_F(Hall, pressingAgainExchangesTheSame) {
  constexpr i64 page = 111, third = 2;
  const auto name = [this](i64 line) { return text("ActSubType_111", ::text("itemList.%s.topnamebg", line)); };
  beDay(22);
  giveCosts(*hall.findAct(badgeOf(page)));
  go(page);
  const std::string wanted = name(third);
  for (int times = 0; times < 3; ++times) {
    click("ActSubType_111", ::text("itemList.%s.btn", third));
    step(0.6);
    // If the used row moved up at once, the next press would exchange something else.
    EXPECT_EQ(name(third), wanted);
  }
  the<ViewManager>().close("OpenServerActView");
  step(0.2);
  go(page);
  EXPECT_EQ(name(0), wanted);  // the player has used this row, so it now comes first
}

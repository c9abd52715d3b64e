#include "qngame/events/ActManager/testHall.h"

TEST_F(Hall, aCartIsCheaperTheMoreLiesInIt) {
  const auto isOpen = [this] { return std::ranges::find(hall.getActs(), "ActSubType_25", &Act::view)->open; };
  for (i64 day = 1; day < 30 && !isOpen(); ++day) beDay(day, 1);
  getServer().calendar.ahead += Time::day;  // the goods come at midnight
  getServer().sendCalendar();
  step(0.2);
  the<ViewManager>().open("ActSubType_25");
  std::vector<std::string> discounts;
  for (int n = 0; n < 3; ++n) {
    click("ActSubType_25", ::text("list.%s.btn", n));
    step(0.2);
    discounts.push_back(text("ActSubType_25", "discount"));
  }
  EXPECT_EQ(discounts, (std::vector<std::string>{"", "9.5折", "9.0折"}));
}

/*
 * On day 5, the button of a chosen chapter must open ActTypeMRJH with entry 1 of its day list
 * selected.
 */
#include "qngame/events/ActManager/testHall.h"

TEST_F(Hall, chapterLeadsToTheDealsOfItsDay) {
  constexpr i64 pageOfChapters = 76;
  beDay(5);
  go(pageOfChapters);
  click("TuLongZhiZunAct", "part_list.1");
  click("TuLongZhiZunAct", "btnGo");
  step(0.3);
  ASSERT_TRUE(the<ViewManager>().isOpened("ActTypeMRJH"));
  EXPECT_TRUE(widget("ActTypeMRJH", "dayList.1.select").visible);
}

#include "qngame/events/ActManager/testHall.h"
#include "qngame/screen/NoviceGuide/GuideOffers.h"

TEST_F(Hall, theGuideCallsToTheFeastUntilItsPageHasBeenSeen) {
  beDay(1);
  const auto beAt = [this](i64 hhmmss) {
    getServer().calendar.set(Time::yyyymmdd(getServer().calendar.now()) * 1000000 + hhmmss);
    getServer().sendCalendar();
    step(6);
    return the<GuideOffers>().checkGuideBSSYShow();
  };
  EXPECT_FALSE(beAt(115500));
  EXPECT_TRUE(beAt(120100));
  go(4);
  EXPECT_FALSE(beAt(120200));
}

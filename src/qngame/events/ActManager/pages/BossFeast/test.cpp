#include "localserver/additions.h"
#include "localserver/world.h"
#include "qngame/events/ActManager/pages/OpenServerActController.h"
#include "qngame/events/ActManager/testHall.h"
#include "qngame/screen/NoviceGuide/GuideOffers.h"

struct Feasts : Hall {
  Feasts() { beDay(1); }
  bool beAt(i64 hhmmss) {
    getServer().calendar.set(Time::yyyymmdd(getServer().calendar.now()) * 1000000 + hhmmss);
    getServer().sendCalendar();
    step(6);
    return the<GuideOffers>().checkGuideBSSYShow();
  }
};
TEST_F(Feasts, bubbleStaysUntilThePageIsOpened) {
  EXPECT_FALSE(beAt(115500));
  EXPECT_TRUE(beAt(120100));
  go(4);
  EXPECT_FALSE(beAt(120200));
}
/// The boss of a feast also appears on a map for a single player. If it dies there, the feast must go on.
TEST_F(Feasts, feastEndsOnlyWithItsOwnBoss) {
  constexpr i64 boss = 3810200;
  beAt(120100);
  for (const auto& [map, ends] : {std::pair<i64, bool>{381, false}, {414, true}}) {
    World(session()).enterMap(map);
    for (auto* kill : OnKill::inOrder()) kill->tell(session(), boss);
    step(0.1);
    EXPECT_EQ(the<OpenServerActController>().getBSSYOpenIndex()->dead, ends) << map;
  }
}

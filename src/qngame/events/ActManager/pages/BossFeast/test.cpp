#include "localserver/additions.h"
#include "localserver/world.h"
#include "qngame/events/ActManager/pages/OpenServerActController.h"
#include "qngame/events/ActManager/testHall.h"
#include "qngame/screen/NoviceGuide/GuideOffers.h"

struct Feasts : Hall {
  Feasts() { beDay(1); }
  static bool isBubbleShown() { return the<GuideOffers>().checkGuideBSSYShow(); }
  void beAt(i64 hhmmss) {
    getServer().calendar.set(Time::yyyymmdd(getServer().calendar.now()) * 1000000 + hhmmss);
    getServer().sendCalendar();
    step(6);  // the game looks for a feast every five seconds
  }
};
TEST_F(Feasts, bubbleStaysUntilThePageIsOpened) {
  beAt(115500);
  EXPECT_FALSE(isBubbleShown());
  beAt(120100);
  EXPECT_TRUE(isBubbleShown());
  go(4);
  beAt(120200);
  EXPECT_FALSE(isBubbleShown());
}
/// The boss of a feast also appears on another map. If it dies there, the feast must go on.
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

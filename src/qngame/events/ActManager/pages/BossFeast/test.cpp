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
  constexpr i64 pageOfFeasts = 4;
  beAt(11'55'00);  // the feast begins at noon
  EXPECT_FALSE(isBubbleShown());
  beAt(12'01'00);
  EXPECT_TRUE(isBubbleShown());
  go(pageOfFeasts);
  beAt(12'02'00);
  EXPECT_FALSE(isBubbleShown());
}
/// The boss of a feast also appears on another map. If it dies there, the feast must go on.
TEST_F(Feasts, feastEndsOnlyWithItsOwnBoss) {
  constexpr i64 boss = 3810200, otherMap = 381, mapOfFeast = 414;
  beAt(12'01'00);  // the feast began at noon
  for (const auto& [map, ends] : {std::pair{otherMap, false}, {mapOfFeast, true}}) {
    World(session()).enterMap(map);
    for (auto* kill : OnKill::inOrder()) kill->tell(session(), boss);
    step(0.1);
    EXPECT_EQ(the<OpenServerActController>().getBSSYOpenIndex()->isBossDead, ends) << map;
  }
}

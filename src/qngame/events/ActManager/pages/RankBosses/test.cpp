#include "localserver/additions.h"
#include "qngame/events/ActManager/pages/RankBosses/RankBosses.h"
#include "qngame/events/ActManager/testHall.h"

TEST_F(Hall, beatenBossesAndSavedChallengesOutliveTheDay) {
  beDay(22);
  const Act page = *hall.findAct(100350071);
  const auto ladder = [&] { return RankBosses(*hall.findAct(page.badge)); };
  const auto& conf = *ladder().conf;
  ASSERT_TRUE(Belongings(session()).spend(Diamond, 2 * conf.extra_times_diamond));
  ask(page, 1);
  for (auto* kill : OnKill::inOrder()) kill->tell(session(), conf.list.front().monster_type);
  getServer().calendar.ahead += Time::day;
  beDay(23);
  EXPECT_EQ(ladder().beaten, 1);
  EXPECT_EQ(ladder().today, 0);
  EXPECT_EQ(ladder().left, 2 + conf.extra_free_times);  // the free one of yesterday was fought
}

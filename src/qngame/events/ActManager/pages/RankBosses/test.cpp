#include "localserver/additions.h"
#include "qngame/events/ActManager/pages/RankBosses/RankBosses.h"
#include "qngame/events/ActManager/testHall.h"

/// Each day begins with free challenges. Players get more for the diamonds that they spend anywhere in the game, and keep these overnight.
TEST_F(Hall, beatenBossesAndPaidChallengesAreKeptOvernight) {
  constexpr i64 paidChallenges = 2, firstBoss = 1;
  beDay(22);
  const Act page = *hall.findAct(badgeOf(71));
  const auto ladder = [&] { return RankBosses(*hall.findAct(page.badge)); };
  const auto& conf = *ladder().conf;
  ASSERT_TRUE(Belongings(session()).spend(Diamond, paidChallenges * conf.extra_times_diamond));
  sendOperation(page, firstBoss);  // takes the free challenge
  for (auto* kill : OnKill::inOrder()) kill->tell(session(), conf.list.front().monster_type);

  getServer().calendar.ahead += Time::day;  // midnight passes
  beDay(23);
  EXPECT_EQ(ladder().beaten, 1);
  EXPECT_EQ(ladder().challengesToday, 0);
  EXPECT_EQ(ladder().left, paidChallenges + conf.extra_free_times);
}

TEST_F(Hall, rankBossPaysEvenAfterItsPageHasClosed) {
  getServer().calendar.set(20261228'235958);
  beDay(28);  // the last day of the page, which closes at midnight
  const Act page = *hall.findAct(badgeOf(71));
  const auto& boss = RankBosses(page).conf->list.front();
  const Goods prize = RankBosses(page).prizes->front().front();
  sendOperation(page, 1);  // challenges the first boss
  step(3);
  ASSERT_FALSE(hall.findAct(page.badge)->open);
  const i64 before = owned(prize);
  for (auto* kill : OnKill::inOrder()) kill->tell(session(), boss.monster_type);
  EXPECT_EQ(owned(prize), before + prize.num);
}

TEST_F(Hall, badgeStaysLitForTheLastRankBoss) {
  beDay(22);
  const Act page = *hall.findAct(badgeOf(71));
  const auto ladder = [&] { return RankBosses(*hall.findAct(page.badge)); };
  const i64 last = std::ssize(ladder().conf->list);
  setModule(session(), page.module, page.keys[RankBosses::Beaten], last);
  step(0.3);
  ASSERT_EQ(ladder().left, 1);
  EXPECT_TRUE(ladder().isRed(page));  // the boss brings its reward each time, and unused challenges are lost after the event
  sendOperation(page, last);
  ASSERT_EQ(ladder().left, 0);
  EXPECT_FALSE(ladder().isRed(page));
}

TEST_F(Hall, swipeTurnsTheRankBosses) {
  beDay(22);
  go(71);
  const auto name = [this] { return text("ActSubType_55", "name"); };
  const std::string first = name();
  widget("ActSubType_55", "bosses").showPage(1);  // like a swipe
  const std::string second = name();
  EXPECT_NE(second, first);
  constexpr double untilTurned = 0.6;
  click("ActSubType_55", "btnLeft");
  step(untilTurned);
  EXPECT_EQ(name(), first);
  click("ActSubType_55", "btnRight");
  step(untilTurned);
  EXPECT_EQ(name(), second);
}

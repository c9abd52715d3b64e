#include "localserver/growth.h"
#include "localserver/turns.h"
#include "qngame/events/ActManager/testHall.h"

/// The races for levels and for power end with the server's day 7. At the next midnight, the leader of each race gets its best prize.
TEST_F(Hall, leaderGetsTheBestPrizeOnce) {
  constexpr i64 levelRace = badgeOf(2);
  constexpr i64 powerRace = badgeOf(17);
  const auto bestPrize = [this](i64 race) { return hall.findAct(race)->table<Goods>("firstAward").front(); };
  getServer().character.level = 100;  // others have a higher level
  for (const i64 day : {7, 8, 9}) {
    constexpr i64 morePowerThanAnybody = 1000000000;
    setAttributes(session(), OfPlayer, {ROLEATTRIB_COMBAT_POWER}, {morePowerThanAnybody});
    getServer().calendar.ahead += Time::day;  // midnight passes
    beDay(day);
    const bool isOver = day > 7;
    EXPECT_EQ(owned(bestPrize(powerRace)), isOver ? bestPrize(powerRace).num : 0) << day;
    EXPECT_EQ(owned(bestPrize(levelRace)), 0) << day;
  }
}
TEST_F(Hall, leaderGetsTheBestPrizeEvenDaysLater) {
  const Goods prize = hall.findAct(badgeOf(2))->table<Goods>("firstAward").front();
  getServer().character.level = 400;  // the best rival has level 373 on the last day of the race, and 429 four days later
  constexpr i64 lastDay = 7, daysAway = 4;
  const auto comeBackOnDay = [this](i64 day) {
    getServer().calendar.ahead += daysAway * Time::day;  // the time passes, and beDay() then says which day it is
    beDay(day);
  };
  comeBackOnDay(lastDay);
  EXPECT_EQ(owned(prize), 0);
  comeBackOnDay(lastDay + daysAway);
  EXPECT_EQ(owned(prize), prize.num);
}
TEST_F(Hall, levelsGainedAfterTheRaceWinNoBestPrize) {
  const Goods prize = hall.findAct(badgeOf(2))->table<Goods>("firstAward").front();
  setTurns(session(), OfPlayer, 0);
  getServer().character.level = 20;  // too low for the activity hall
  beDay(7);
  passDay();  // the race is over
  getServer().character.level = 300;
  passDay();
  EXPECT_EQ(owned(prize), 0);
}

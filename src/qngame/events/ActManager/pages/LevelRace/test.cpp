#include "qngame/contests/Rank/server.h"
#include "qngame/events/ActManager/testHall.h"

TEST_F(Hall, whoLeadsARaceWhenItIsOverHasItsGreatPrizeOnce) {
  constexpr i64 levels = 100350002, power = 100350017;
  const auto prizeOf = [this](i64 race) { return hall.findAct(race)->table<Goods>("firstAward").front(); };
  getServer().character.level = 100;
  for (const i64 day : {7, 8, 9}) {
    getServer().calendar.ahead += Time::day;
    beDay(day);
    EXPECT_EQ(owned(prizeOf(power)), day < 8 ? 0 : prizeOf(power).num) << day;
    EXPECT_EQ(owned(prizeOf(levels)), 0) << "others have more";
  }
}
TEST_F(Hall, whoLedOnTheLastDayOfARaceKeepsItsGreatPrizeThoughOthersHavePassedHimSince) {
  const auto prize = hall.findAct(100350002)->table<Goods>("firstAward").front();
  getServer().character.level = 170;
  for (const i64 day : {7, 10}) {
    getServer().calendar.ahead += 3 * Time::day;
    beDay(day);
  }
  EXPECT_GT(rankOf(session(), RANK_TYPE_LEVEL, 10), 1);
  EXPECT_EQ(owned(prize), prize.num);
}

#include "localserver/growth.h"
#include "qngame/events/ActManager/testHall.h"

TEST_F(Hall, leaderGetsTheBestPrizeOnce) {
  constexpr i64 levels = badgeOf(2), power = badgeOf(17);
  const auto prizeOf = [this](i64 race) { return hall.findAct(race)->table<Goods>("firstAward").front(); };
  getServer().character.level = 100;
  for (const i64 day : {7, 8, 9}) {
    setAttributes(session(), OfPlayer, {ROLEATTRIB_COMBAT_POWER}, {1000000000});  // leads the race for power, but not the one for levels
    getServer().calendar.ahead += Time::day;                                      // midnight passes
    beDay(day);
    EXPECT_EQ(owned(prizeOf(power)), day < 8 ? 0 : prizeOf(power).num) << day;
    EXPECT_EQ(owned(prizeOf(levels)), 0) << "others have a higher level";
  }
}
TEST_F(Hall, leaderGetsTheBestPrizeEvenDaysLater) {
  const Goods prize = hall.findAct(badgeOf(2))->table<Goods>("firstAward").front();
  getServer().character.level = 160;  // the best rival has level 154 on the last day, and 242 four days later
  for (const i64 day : {7, 11}) {
    getServer().calendar.ahead += 4 * Time::day;  // as many days as from day 7 to day 11
    beDay(day);
    EXPECT_EQ(owned(prize), day == 7 ? 0 : prize.num) << day;
  }
}

#include "localserver/growth.h"
#include "qngame/events/ActManager/testHall.h"

TEST_F(Hall, blessingsOfTheHeroTeachAndAskForOne) {
  beDay(1);
  const Act page = *hall.findAct(100350005);
  const auto price = [&] {
    const i64 before = owned({Diamond, 1});
    ask(page, 2);
    return before - owned({Diamond, 1});
  };
  EXPECT_EQ(price(), 20);
  const i64 level = session().character.level;
  gainExperienceAlone(session(), OfHero, 1000000000);  // more than it has room for until the player rises
  EXPECT_GT(session().character.level, level);
  setHeroLook(session(), 0);
  tipsSeen(*this);
  EXPECT_EQ(price(), 0);
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"条件未达成"});
}

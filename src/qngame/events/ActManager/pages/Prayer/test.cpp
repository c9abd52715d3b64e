#include "localserver/growth.h"
#include "localserver/turns.h"
#include "qngame/events/ActManager/pages/Prayer/Prayer.h"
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

struct Blessings : Playing {};
/// The first one had lifted him by thirty-five levels, past all that they have to show.
TEST_F(Blessings, waitForTheFirstTurn) {
  constexpr i64 page = 100350005, newcomer = 41, lastBefore = 79;
  getServer().calendar.openDay = 1;
  login(Warrior, newcomer);
  goToTown();
  setHeroLook(session(), Mage * 10 + Female);
  Belongings(session()).give(Diamond, 10000);
  for (const i64 level : {newcomer, lastBefore}) {
    ASSERT_TRUE(raiseLevels(session(), OfPlayer, level - session().character.level));
    step(0.1);
    const Act& act = *the<ActManagerController>().findAct(page);
    EXPECT_FALSE(the<ActManagerController>().check_red_dot(page));
    for (const i64 row : {1, 2}) send<c2s::executeSpecialEvent>(act.script, act.index, row, std::string());
    step(0.1);
    EXPECT_EQ(session().character.level, level);
  }
  setTurns(session(), OfPlayer, 1);
  step(0.1);
  EXPECT_TRUE(the<ActManagerController>().check_red_dot(page));
}
TEST_F(Blessings, bringTheLevelsThatTheirPagePromises) {
  constexpr i64 page = 100350005, someLevels = 40'000'000;
  getServer().calendar.openDay = 1;
  login(Warrior, 80);
  goToTown();
  Belongings(session()).give(Diamond, 10000);
  for (int blessing = 0; blessing < 10; ++blessing)
    for (const bool hero : {false, true}) {
      if (hero && blessing > 7) spendExperience(session(), hero, someLevels);  // it has paid for samsara
      step(0.1);
      const Act& act = *the<ActManagerController>().findAct(page);
      const i64 promised = Prayer(act).rows[hero].reaches;
      send<c2s::executeSpecialEvent>(act.script, act.index, i64(hero) + 1, std::string());
      step(0.1);
      EXPECT_EQ(characterOf(hero).level, promised) << (hero ? "the hero's " : "the player's ") << blessing;
    }
}

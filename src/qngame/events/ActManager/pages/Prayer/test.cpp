#include "localserver/growth.h"
#include "qngame/events/ActManager/pages/Prayer/Prayer.h"
#include "qngame/events/ActManager/testHall.h"

TEST_F(Hall, herosBlessingsNeedAHero) {
  beDay(1);
  const Act page = *hall.findAct(100350005);
  const auto price = [&] {
    const i64 before = owned({Diamond, 1});
    ask(page, 2);
    return before - owned({Diamond, 1});
  };
  EXPECT_EQ(price(), 20);
  const i64 level = session().character.level;
  gainExperienceAlone(session(), OfHero, 1000000000);  // more than the hero can use before the player's level rises
  EXPECT_GT(session().character.level, level);
  setHeroLook(session(), 0);
  tipsSeen(*this);
  EXPECT_EQ(price(), 0);
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"条件未达成"});
}

struct Blessings : Playing {};
/// Two blessings once raised a new player by 35 levels, so that the player missed much of what the game shows on the way.
TEST_F(Blessings, bringNewPlayersOnlyAFewLevels) {
  constexpr i64 page = 100350005, newcomer = 41, most = 12;
  getServer().calendar.openDay = 1;
  login(Warrior, newcomer);
  goToTown();
  Belongings(session()).give(Diamond, 60);
  step(0.1);
  const Act& act = *the<ActManagerController>().findAct(page);
  for (int blessing = 0; blessing < 2; ++blessing) send<c2s::executeSpecialEvent>(act.script, act.index, i64(1), std::string());
  step(0.1);
  EXPECT_GT(session().character.level, newcomer);
  EXPECT_LE(session().character.level, newcomer + most);
}
TEST_F(Blessings, bringThePromisedLevels) {
  constexpr i64 page = 100350005, someLevels = 40'000'000;
  getServer().calendar.openDay = 1;
  login(Warrior, 80);
  goToTown();
  Belongings(session()).give(Diamond, 10000);
  for (int blessing = 0; blessing < 10; ++blessing)
    for (const bool hero : {false, true}) {
      if (hero && blessing > 7) spendExperience(session(), hero, someLevels);  // the hero loses levels, as by paying for samsara
      step(0.1);
      const Act& act = *the<ActManagerController>().findAct(page);
      const i64 promised = Prayer(act).rows[hero].reaches;
      send<c2s::executeSpecialEvent>(act.script, act.index, i64(hero) + 1, std::string());
      step(0.1);
      EXPECT_EQ(characterOf(hero).level, promised) << (hero ? "the hero's " : "the player's ") << blessing;
    }
}

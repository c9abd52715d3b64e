#include "localserver/growth.h"
#include "qngame/events/ActManager/pages/Prayer/Prayer.h"
#include "qngame/events/ActManager/testHall.h"

TEST_F(Hall, herosBlessingsNeedAHero) {
  beDay(1);
  const Act page = *hall.findAct(badgeOf(5));
  constexpr i64 blessHero = 2, noHero = 0;
  const auto price = [&] {
    const i64 before = owned({Diamond, 1});
    sendOperation(page, blessHero);
    return before - owned({Diamond, 1});
  };
  EXPECT_EQ(price(), 20);
  const i64 level = session().character.level;
  gainExperienceAlone(session(), OfHero, 1000000000);  // the player gets what the hero can't use
  EXPECT_GT(session().character.level, level);
  setHeroLook(session(), noHero);
  tipsSeen(*this);
  EXPECT_EQ(price(), 0);
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"条件未达成"});
}

struct Blessings : Playing {};
/// Two blessings once raised a new player by 35 levels, so that the player missed much of what the game shows on the way.
TEST_F(Blessings, bringNewPlayersOnlyAFewLevels) {
  constexpr i64 page = badgeOf(5), newcomer = 41, most = 12, blessPlayer = 1;
  getServer().calendar.openDay = 1;
  login(Warrior, newcomer);
  goToTown();
  Belongings(session()).give(Diamond, 60);
  step(0.1);
  const Act& act = *the<ActManagerController>().findAct(page);
  for (int blessing = 0; blessing < 2; ++blessing) send<c2s::executeSpecialEvent>(act.script, act.index, blessPlayer, std::string());
  step(0.1);
  EXPECT_GT(session().character.level, newcomer);
  EXPECT_LE(session().character.level, newcomer + most);
}
TEST_F(Blessings, bringThePromisedLevels) {
  constexpr i64 page = badgeOf(5), someLevels = 40'000'000;
  getServer().calendar.openDay = 1;
  login(Warrior, 80);
  goToTown();
  Belongings(session()).give(Diamond, 10000);
  for (int blessing = 0; blessing < 10; ++blessing)
    for (const bool hero : {false, true}) {
      const bool isLastRound = blessing >= 8;  // in the last rounds, the hero loses levels first, as when samsara is paid for
      if (hero && isLastRound) spendExperience(session(), hero, someLevels);
      step(0.1);
      const Act& act = *the<ActManagerController>().findAct(page);
      const i64 promised = Prayer(act).rows[hero].reaches;
      send<c2s::executeSpecialEvent>(act.script, act.index, i64(hero) + 1, std::string());
      step(0.1);
      EXPECT_EQ(characterOf(hero).level, promised) << (hero ? "the hero's " : "the player's ") << blessing;
    }
}

#include "localserver/growth.h"
#include "qngame/events/ActManager/pages/Prayer/Prayer.h"
#include "qngame/events/ActManager/testHall.h"

namespace {
const Act& pageOfBlessings() { return *the<ActManagerController>().findAct(badgeOf(5)); }  // the hall finds its pages by their badges
struct BlessingsOfHero : Hall {
  BlessingsOfHero() { beDay(1); }
  i64 bless() {  // returns what it has cost
    constexpr i64 blessHero = 2;
    const i64 before = owned(Diamond);
    sendOperation(pageOfBlessings(), blessHero);
    return before - owned(Diamond);
  }
};
}  // namespace
TEST_F(BlessingsOfHero, needAHero) {
  constexpr i64 noHero = 0;
  EXPECT_EQ(bless(), 20);
  setHeroLook(session(), noHero);
  dropTips(*this);  // forgets earlier tips
  EXPECT_EQ(bless(), 0);
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"条件未达成"});
}
/// A hero can't rise above the player. The player must get the experience that goes beyond that.
TEST_F(BlessingsOfHero, loseNoExperience) {
  bless();
  const i64 level = session().character.level;
  gainExperienceAlone(session(), OfHero, 1000000000);  // as a blessing does, but much more
  step(0.1);
  EXPECT_GT(session().character.level, level);
}

struct Blessings : Playing {};
/// If two blessings raised a new player by 35 levels, the player would miss much of what the game shows on the way.
TEST_F(Blessings, bringNewPlayersOnlyAFewLevels) {
  constexpr i64 newcomer = 41, most = 12, blessPlayer = 1;
  getServer().calendar.openDay = 1;
  login(Warrior, newcomer);
  goToTown();
  Belongings(session()).give(Diamond, 60);
  step(0.1);
  const Act& act = pageOfBlessings();
  for (int blessing = 0; blessing < 2; ++blessing) send<c2s::executeSpecialEvent>(act.script, act.index, blessPlayer, std::string());
  step(0.1);
  EXPECT_GT(session().character.level, newcomer);
  EXPECT_LE(session().character.level, newcomer + most);
}
TEST_F(Blessings, bringThePromisedLevels) {
  constexpr i64 experienceToLose = 40'000'000;
  getServer().calendar.openDay = 1;
  login(Warrior, 80);
  goToTown();
  Belongings(session()).give(Diamond, 10000);
  for (int blessing = 0; blessing < 10; ++blessing)
    for (const bool hero : {false, true}) {
      const bool losesLevels = blessing >= 8;  // in the last rounds, the hero loses levels first, as when samsara is paid for
      if (hero && losesLevels) spendExperience(session(), hero, experienceToLose);
      step(0.1);
      const Act& act = pageOfBlessings();
      const i64 promised = Prayer(act).rows[hero].reaches;
      send<c2s::executeSpecialEvent>(act.script, act.index, i64(hero) + 1, std::string());
      step(0.1);
      EXPECT_EQ(characterOf(hero).level, promised) << (hero ? "the hero's " : "the player's ") << blessing;
    }
}

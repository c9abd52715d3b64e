#include "core/ui/view.h"
#include "localserver/belongings.h"
#include "playing.h"
#include "qngame/growth/Meridian/Meridian.h"
#include "qngame/world/Skill/trained.h"
#include "seen.h"

namespace {
struct Meridians : Playing {
  Meridians() { login(Warrior, 300); }
  i64 blessing() { return myself().told<s2c::meridians_all_level_info>().bless; }
  i64 total() { return Meridian({myself(), OfHero}, Meridian::kinds[0]).total; }
};
}  // namespace

TEST_F(Meridians, failuresFillTheBlessingUntilItIsPaidOut) {
  constexpr i64 ofFailure = 10000, full = 100000, paidOut = 20000;
  constexpr i64 enough = 12;  // two failures more than fill the blessing
  the<ViewManager>().open("MeridianView");
  i64 failures = 0;
  for (int presses = 0; presses < 400 && failures < enough; ++presses) {
    Belongings(session()).give(Meridian::trueQi, 5000);
    step(0.2);
    const Meridian before({myself(), OfHero}, Meridian::kinds[0]);
    const auto ready = std::ranges::find_if(before.steps, &Step::isReady);
    ASSERT_NE(ready, before.steps.end());
    const i64 blessed = blessing(), levels = total(), qi = myself().owned(Meridian::trueQi), coins = myself().owned(GoldCoin);
    send<c2s::up_meridians_level>(ready->tier, ready->type);
    step(0.2);
    EXPECT_EQ(myself().owned(Meridian::trueQi), qi - ready->demands.back().need);
    if (total() > levels) {
      EXPECT_EQ(blessing(), blessed);
      continue;
    }
    ++failures;
    const bool isFull = blessed + ofFailure == full;
    EXPECT_EQ(blessing(), isFull ? 0 : blessed + ofFailure);
    EXPECT_EQ(myself().owned(GoldCoin), coins - ready->price().need + (isFull ? paidOut : 0));
  }
  EXPECT_EQ(failures, enough);
}
TEST_F(Meridians, fullChannelGivesWayToTheNext) {
  auto& all = session().character.part<s2c::meridians_all_level_info>();
  constexpr i64 firstChannel = 101;  // the first one of the first tier
  all.orders = {firstChannel};
  all.levels = {Meridian::maxLevel - 1};
  session().send(all);
  step(0.2);
  the<ViewManager>().open("MeridianView");
  click("MeridianView", "meridianList.0");
  for (int presses = 0; presses < 100 && all.levels.front() < Meridian::maxLevel; ++presses) {
    Belongings(session()).give(Meridian::trueQi, 5000);
    step(0.2);
    click("MeridianView", "btnUp");
    step(0.2);
  }
  EXPECT_EQ(all.levels.front(), Meridian::maxLevel);
  EXPECT_TRUE(widget("MeridianView", "btnUp").visible);  // a full channel has no such button, so the page shows another one
}
/// The page of the hero's skills has no button to raise them. If they didn't rise by themselves, their badge would stay lit.
TEST_F(Meridians, practisedHeroSkillsRiseWithTheMeridians) {
  goToTown();
  auto& skills = session().character.part<HeroSkills>().known;
  for (auto& [skill, known] : skills) known.exp = 1000000;
  raisePractised(session());
  const i64 before = skills.begin()->second.level;
  auto& all = session().character.part<s2c::meridians_all_level_info>();
  auto& suit = session().character.part<s2c::meridians_suit_info>();
  all = {};
  suit = {};
  constexpr i64 tier = 1, last = 4;  // these four channels suffice for the first level of the suit
  for (i64 type = 1; type <= last; ++type) {
    all.orders.push_back(Meridian::orderOf(tier, type));
    all.levels.push_back(Meridian::maxLevel);
  }
  all.levels.back() -= 1;
  session().send(all);
  session().send(suit);
  for (int presses = 0; presses < 100 && !suit.level; ++presses) {
    Belongings(session()).give(Meridian::trueQi, 5000);
    send<c2s::up_meridians_level>(tier, last);
    step(0.2);
  }
  EXPECT_EQ(suit.level, 1);
  EXPECT_GT(skills.begin()->second.level, before);
}

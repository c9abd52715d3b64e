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
  i64 total() { return Meridian({myself(), OfHero}).total; }
};
}  // namespace

TEST_F(Meridians, failuresFillTheBlessingUntilItIsPaidOut) {
  constexpr i64 ofFailure = 10000, full = 100000, paidOut = 20000;
  constexpr i64 enough = 12;  // two failures more than fill the blessing
  struct State {
    i64 blessing, levels, trueQi, coins;
  };
  const auto now = [this] { return State{blessing(), total(), myself().owned(Meridian::trueQi), myself().owned(GoldCoin)}; };
  the<ViewManager>().open("MeridianView");
  i64 failures = 0;
  for (int presses = 0; presses < 400 && failures < enough; ++presses) {
    Belongings(session()).give(Meridian::trueQi, 5000);
    step(0.2);
    const Meridian meridian({myself(), OfHero});
    const auto channel = std::ranges::find_if(meridian.steps, &Step::isReady);
    ASSERT_NE(channel, meridian.steps.end());
    const State before = now();
    send<c2s::up_meridians_level>(channel->tier, channel->type);
    step(0.2);
    const State after = now();
    EXPECT_EQ(after.trueQi, before.trueQi - channel->demands.back().need);
    const bool hasRisen = after.levels > before.levels;
    if (hasRisen) {
      EXPECT_EQ(after.blessing, before.blessing);
      continue;
    }
    ++failures;
    const bool isFull = before.blessing + ofFailure == full;
    EXPECT_EQ(after.blessing, isFull ? 0 : before.blessing + ofFailure);
    EXPECT_EQ(after.coins, before.coins - channel->price().need + (isFull ? paidOut : 0));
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
  EXPECT_TRUE(widget("MeridianView", "btnUp").visible);  // a full channel has no such button, so the page has gone on to the next channel
}
/// The page of the hero's skills has no button to raise them. If they didn't rise by themselves, their badge would stay lit.
TEST_F(Meridians, practisedHeroSkillsRiseWithTheMeridians) {
  goToTown();
  auto& skills = session().character.part<HeroSkills>().known;
  for (auto& [skill, known] : skills) known.exp = 1000000;
  raisePractised(session());  // from here on, only better meridians can raise the skills
  const i64 before = skills.begin()->second.level;

  // The first four channels suffice for the suit's first level. The last of them lacks one level.
  constexpr i64 tier = 1, lastChannel = 4;
  auto& channels = session().character.part<s2c::meridians_all_level_info>();
  auto& suit = session().character.part<s2c::meridians_suit_info>();
  channels = {};
  suit = {};
  for (i64 channel = 1; channel <= lastChannel; ++channel) {
    channels.orders.push_back(Meridian::orderOf(tier, channel));
    channels.levels.push_back(channel == lastChannel ? Meridian::maxLevel - 1 : Meridian::maxLevel);
  }
  session().send(channels);
  session().send(suit);

  for (int presses = 0; presses < 100 && !suit.level; ++presses) {  // some presses fail
    Belongings(session()).give(Meridian::trueQi, 5000);
    send<c2s::up_meridians_level>(tier, lastChannel);
    step(0.2);
  }
  EXPECT_EQ(suit.level, 1);
  EXPECT_GT(skills.begin()->second.level, before);
}

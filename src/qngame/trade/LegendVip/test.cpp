#include "localserver/modules.h"
#include "playing.h"
#include "qngame/growth/Achievement/messages.h"
#include "qngame/trade/LegendVip/LegendVipController.h"
#include "seen.h"

/// From the first goal to the first level, as a player does it.
TEST(LegendMembership, goalsBringPrestigeAndPrestigeALevel) {
  TestClient client;
  client.login(Warrior, 300);
  constexpr i64 keyOfGoal = claimedStages(1, 3);
  setModule(client.session(), MODULE_TYPE_ACHIEVEMENT_TASK, keyOfGoal, 1);  // an achievement with the same key is no goal
  auto& controller = the<LegendVipController>();
  const auto claimed = [] { return Prestige(myself()).chapters.front().claimed; };
  ASSERT_EQ(claimed(), 0);
  ASSERT_TRUE(controller.getLegendVipCanGet());  // the first goal, level 100, was reached long ago
  EXPECT_FALSE(controller.getLegendVipCanUpdate());
  the<ViewManager>().open("PrestigeView");
  const i64 ready = std::ranges::count(Prestige(myself()).chapters.front().targets, Claim::Ready, &Prestige::Target::claim);
  client.click("PrestigeView", "btnGetAll");
  client.step(0.3);
  EXPECT_EQ(claimed(), ready);  // one stage of each goal
  EXPECT_EQ(LegendVip(myself()).prestige, 10 * ready);

  dropTips(client);
  the<ViewManager>().open("LegendVipView");
  client.click("LegendVipView", "dealBtn");
  client.step(0.3);
  EXPECT_EQ(controller.getLegendVipLevel(), 1);
  EXPECT_TRUE(the<ViewManager>().isOpened("LegendVipUpgradeTip"));
  EXPECT_EQ(client.errors(), std::vector<std::string>());
}
TEST(LegendMembership, aChapterWithoutClaimedGoalsHasNoPrize) {
  TestClient client;
  client.login(Warrior, 300);
  constexpr i64 chapter = 6, firstStage = 1, unknownStage = 31;
  for (i64 stage : {firstStage, firstStage, unknownStage})  // the server must refuse a repeated request, too
    send<c2s::take_legend_stage_prize>(chapter, stage);
  client.step(0.3);
  const i64 takenPrizes = client.session().character.part<Modules>().player[MODULE_TYPE_LEGEND_VIP][chapter];
  EXPECT_EQ(takenPrizes, 0);
  EXPECT_EQ(client.errors(), std::vector<std::string>());
}
/// Players must not be able to take a chapter's prize again and again.
TEST(LegendMembership, aStagesPrizeIsTakenOnce) {
  TestClient client;
  client.login(Warrior, 300);
  const auto prizes = [] { return Prestige(myself()).chapters.front().prizes; };
  constexpr i64 chapter = 1, goals = 20, stages = 3;  // as if the player had claimed three stages of each goal
  for (i64 goal = 1; goal <= goals; ++goal) setModule(client.session(), MODULE_TYPE_LEGEND_TASK, claimedStages(chapter, goal), stages);
  const auto take = [&] {
    send<c2s::take_legend_stage_prize>(chapter, prizes().front().row->stage);
    client.step(0.2);
    return wealthOf(client.session());
  };
  client.step(0.1);
  ASSERT_EQ(prizes().front().claim, Claim::Ready);
  const Wealth before = wealthOf(client.session());
  const Wealth after = take();
  EXPECT_NE(after, before);
  EXPECT_EQ(take(), after);
}

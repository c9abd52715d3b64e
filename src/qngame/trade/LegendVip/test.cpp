#include "localserver/modules.h"
#include "playing.h"
#include "qngame/growth/Achievement/messages.h"
#include "qngame/trade/LegendVip/LegendVipController.h"
#include "seen.h"

/// From the first goal to the first level, as a player does it.
TEST(LegendMembership, goalsBringPrestigeAndPrestigeALevel) {
  TestClient client;
  client.login(Warrior, 300);
  setModule(client.session(), MODULE_TYPE_ACHIEVEMENT_TASK, 103, 1);  // an achievement is no claimed goal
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
  constexpr int unknownStage = 31;
  for (i64 stage : {1, 1, unknownStage})
    send<c2s::take_legend_stage_prize>(i64(6), stage);  // no prize: nothing was claimed in that chapter
  client.step(0.3);
  EXPECT_EQ(client.session().character.part<Modules>().player[MODULE_TYPE_LEGEND_VIP][6], 0);

  tipsSeen(client);
  the<ViewManager>().open("LegendVipView");
  client.click("LegendVipView", "dealBtn");
  client.step(0.3);
  EXPECT_EQ(controller.getLegendVipLevel(), 1);
  EXPECT_TRUE(the<ViewManager>().isOpened("LegendVipUpgradeTip"));
  EXPECT_EQ(client.errors(), std::vector<std::string>());
}
/// Players must not be able to take a chapter's prize again and again.
TEST(LegendMembership, aStagesPrizeIsTakenOnce) {
  TestClient client;
  client.login(Warrior, 300);
  const auto prizes = [] { return Prestige(myself()).chapters.front().prizes; };
  constexpr i64 chapter = 1, stages = 3, keysOfChapter = 100;
  for (i64 kind = 1; kind <= 20; ++kind) setModule(client.session(), MODULE_TYPE_LEGEND_TASK, keysOfChapter + kind, stages);
  const auto take = [&] {
    send<c2s::take_legend_stage_prize>(chapter, prizes().front().row->stage);
    client.step(0.2);
    return wealthOf(client.session());
  };
  client.step(0.1);
  ASSERT_EQ(prizes().front().claim, Claim::Ready);
  const Wealth before = wealthOf(client.session()), after = take();
  EXPECT_NE(after, before);
  EXPECT_EQ(take(), after);
}

/*
 * Checks the timed goals from the claim to the window, the button and the badge, on server days
 * and tables that the tests set themselves. The calendar is set before the login where a test
 * depends on the first goal, and a later change has to be sent to the player.
 */
#include "othertables.h"
#include "playing.h"
#include "qngame/events/LTimeTarget/LTimeTarget.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/world/AI/AIController.h"

struct TimedGoals : Playing {};
TEST_F(TimedGoals, areClaimedOnceAndLoseTheirBadgeOnceSeen) {
  getServer().calendar.openDay = 1;
  login(Warrior, 300);
  the<ViewManager>().closeAllTopUI();  // closes the popup about a map that has opened today
  const auto isBadgeLit = [](i64 series) { return the<LTimeTargetController>().getIsCanGetAward(series == 2); };
  ASSERT_EQ(TimedTarget(myself(), 1).claim, Claim::Ready);  // the first goal asks for level 100
  the<ViewManager>().open("LTimeTargetView");
  click("LTimeTargetView", "btnGoto");
  step(0.3);
  EXPECT_EQ(TimedTarget(myself(), 1).claim, Claim::Taken);
  EXPECT_FALSE(the<HudController>().getSysIsOpen(LT_BUTTON_1)) << "the prize is taken, so the button is of no use";
  EXPECT_FALSE(isBadgeLit(1));

  // A locked goal lights the badge only until its window is opened. This sets the flag of series 2
  // alone, and the claim stays as it is.
  ASSERT_EQ(TimedTarget(myself(), 2).claim, Claim::Locked);
  EXPECT_TRUE(isBadgeLit(2));
  the<ViewManager>().open("LTimeTargetView2");
  EXPECT_FALSE(isBadgeLit(2));
  the<ViewManager>().close("LTimeTargetView2");

  // The new day's handler sees another goal number than the last one and sets the state back to
  // TIMED_OPEN. Whether the new goal is already reached doesn't matter here, so the claim only has
  // to differ from Taken.
  getServer().calendar.openDay = 4;  // the first series now has its next goal
  getServer().sendCalendar();
  step(0.3);
  EXPECT_NE(TimedTarget(myself(), 1).claim, Claim::Taken);
  EXPECT_TRUE(the<HudController>().getSysIsOpen(LT_BUTTON_1));
}
TEST_F(TimedGoals, levelsComeFromHuntingBeforeTheDungeonOpens) {
  getServer().calendar.openDay = 1;
  login(Warrior, 65);
  the<ViewManager>().openNow("LTimeTargetView");
  // At level 65 the goal of level 100 is still locked, so the button follows the goal's link
  // instead of asking for the prize.
  click("LTimeTargetView", "btnGoto");
  step(3);
  EXPECT_FALSE(isOpen("LyfmView")) << "the button leads to the dungeon, which this player can't enter yet";
  const bool isHunting = !the<AIController>().isNoAI();
  EXPECT_TRUE(isHunting);
}
/// Owners' tables number the figures like the jobs: Taoists are 4.
TEST_F(TimedGoals, haveAFigureForEachJobAndNameTheLevelOfBosses) {
  // The Taoist's job number 4 is itself a key of leftImg, so the figure is found without counting
  // jobs as 1, 2, 3. Its entry is a number, which makes it an effect and not a picture. req_value1
  // = 100 would light the star, were the level not in the heading.
  bringTable("LTimeTarget.table", R"({
    X_GOAL_CFG = {{req_type = 102, req_value = 3, req_value1 = 100, prizes = {{itemtype = 5, num = 50}}}}, X_GOAL_CFG2 = {},
    VIEW_DATA = {{btntxt = {"领取", "前往"}, leftImg = {[1] = {79151}, [2] = {79152}, [4] = {79153}}, need_type = 2, not_enough_jump_id = 16}},
    VIEW_DATA2 = {}, TuisongJumpId = {}})");
  login(Taoist, 300);
  the<ViewManager>().open("LTimeTargetView");
  EXPECT_EQ(widget("LTimeTargetView", "leftModel").findMark("figure")->getEffects(), List{79153});
  EXPECT_EQ(text("LTimeTargetView", "imgName"), "击杀3数量100等级的BOSS");
  EXPECT_FALSE(widget("LTimeTargetView", "star").visible) << "the heading names the level already";
}

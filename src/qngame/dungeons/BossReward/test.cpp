#include "localserver/modules.h"
#include "localserver/world.h"
#include "playing.h"
#include "qngame/dungeons/BossReward/BossRewardController.h"
#include "qngame/dungeons/BossReward/constData/BossRewardConst.h"
#include "qngame/dungeons/BossSystem/BossMaps.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/world/AI/AIController.h"
#include "seen.h"

struct Bounties : Playing {
  BossRewardController& bounties = the<BossRewardController>();
  const std::string page = "BossRewardView";
  Bounties() { login(Warrior, 1000); }
  void set(i64 key, i64 value) {
    setModule(session(), MODULE_TYPE_BOSS_REWARD, key, value);
    step(0.05);
  }
  void offer(i64 slot, i64 task, i64 star, i64 state = BOUNTY_OFFERED) {
    set(BOUNTY_TASK + slot, task);
    set(BOUNTY_STAR + slot, star);
    set(BOUNTY_STATE + slot, state);
  }
  void press(std::string_view widget) {
    click(page, widget);
    step(0.1);
  }
};

TEST_F(Bounties, areAcceptedHuntedAndPaid) {
  offer(2, 3, 5);
  set(BOUNTY_STARS, 12);
  the<ViewManager>().open("BossRewardBaseView");
  press("taskList.1.notAccept.btnJQRW");
  EXPECT_EQ(bounties.getCurRewardTaskId(), 3);
  press("taskList.0.notAccept.btnJQRW");
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"请先完成已接取的任务"});
  press("taskList.1.haveAccept.notFinish.btnQWJS");
  EXPECT_EQ(the<MainPlayData>().mapId, 108);
  EXPECT_FALSE(the<ViewManager>().isOpened("BossRewardBaseView"));

  const List wanted(bounties.getCurMapCanKillMonster(3).begin(), bounties.getCurMapCanKillMonster(3).end());
  EXPECT_TRUE(std::ranges::find(wanted, 1080200) != wanted.end());
  ASSERT_FALSE(bounties.getMapRewardBoss().empty());
  EXPECT_TRUE(bounties.isRewardBoss(1080200));
  click("HudBountyView", "btnBounty");
  click("bossRewardPlane", "bosslist.0");
  step(60);  // the character goes there and kills the boss by itself
  ASSERT_TRUE(bounties.taskIsAchivement(3));
  EXPECT_FALSE(the<ViewManager>().isOpened("bossRewardPlane"));
  EXPECT_TRUE(bounties.checkZZtipsRed());

  the<ViewManager>().open("BossRewardBaseView");
  const auto prize = BossRewardConst::X_PRIZE_CFG(5, BossRewardConst::currentStage());
  const i64 had = the<BagController>().getItemCount(prize[0].item_type);
  press("taskList.1.haveAccept.btnLQJL");
  EXPECT_EQ(the<BagController>().getItemCount(prize[0].item_type), had + prize[0].item_num);
  EXPECT_EQ(bounties.getCurRewardTaskId(), 0);
  EXPECT_TRUE(bounties.checkZZtipsRed2());
  press("boxReward");
  EXPECT_FALSE(bounties.checkZZtipsRed2());
}
/// Players press the same place again to go to the bosses of the accepted bounty. That must not pay a hundred diamonds to finish it.
TEST_F(Bounties, theWayFollowsInThePlaceOfTheAcceptButton) {
  for (const i64 stars : {5, 4})  // before a task of 4 stars is accepted, a question comes
    for (const i64 slot : {0, 1, 2}) {
      const auto card = ::text("taskList.%s.", slot);
      offer(slot + 1, 1, stars);
      the<ViewManager>().open("BossRewardBaseView");
      step(0.5);
      Rect at = widget(page, card + "notAccept.btnJQRW").getWorldRect();
      press(card + "notAccept.btnJQRW");
      if (isOpen("QuestionView")) {
        at = widget("QuestionView", "btnSecond").getWorldRect();
        click("QuestionView", "btnSecond");
        step(0.5);
      }
      const Widget& go = widget(page, card + "haveAccept.notFinish.btnQWJS");
      ASSERT_TRUE(go.isShown());
      for (const float across : {0.02f, 0.5f, 0.98f})
        for (const float down : {0.02f, 0.5f, 0.98f}) {
          const auto* under = the<Screen>().widgetAt(at.x + at.width * across, at.y + at.height * down);
          EXPECT_TRUE(stars == 5 ? under == &go : !under || under->name != "btnLJWC") << slot;
        }
      set(BOUNTY_STATE + slot + 1, BOUNTY_CLAIMED);
      set(BOUNTY_ACCEPTED, 0);
    }
}
TEST_F(Bounties, aQuestionComesBeforeAGoodTaskIsLost) {
  offer(1, 1, 4);
  offer(2, 2, 5);
  offer(3, 3, 2);
  the<ViewManager>().open("BossRewardBaseView");
  press("taskList.0.notAccept.btnJQRW");
  click("QuestionView", "btnFirst");  // in this question, the first button cancels
  EXPECT_TRUE(sent<c2s::boss_reward_opr_task>().empty());
  press("btnLJSX");
  click("QuestionView", "btnSecond");
  EXPECT_TRUE(sent<c2s::boss_reward_flush_task>().empty());
  set(BOUNTY_STATE + 2, BOUNTY_CLAIMED);
  step(0.1);
  press("btnLJSX");
  EXPECT_EQ(sent<c2s::boss_reward_flush_task>().size(), 1u);

  set(BOUNTY_ACCEPTED, BossRewardConst::BOSS_REWARD_DAY_TIMES);
  step(0.1);
  tipsSeen(*this);
  press("btnLJSX");
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"今天任务已达上限，不可刷新"});
  press("taskList.0.notAccept.btnJQRW");
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"今日完成次数已达上限"});
}
TEST_F(Bounties, aTouchOpensTheListHoweverItWasClosed) {
  offer(2, 3, 5, BOUNTY_UNDER_WAY);
  World(session()).enterMap(108);
  step(0.5);
  click("HudBountyView", "btnBounty");
  EXPECT_TRUE(isOpen("bossRewardPlane"));
  the<ViewManager>().closeOtherView();  // following a treasure map also closes the list
  click("HudBountyView", "btnBounty");
  EXPECT_TRUE(isOpen("bossRewardPlane"));
  click("HudBountyView", "btnBounty");
  EXPECT_FALSE(isOpen("bossRewardPlane"));
}
TEST_F(Bounties, theListShowsOnlyBossesThatCount) {
  offer(2, 11, 5, BOUNTY_UNDER_WAY);
  // maps, and how many groups of bosses count there; both maps also have stronger bosses of other looks
  constexpr std::pair<i64, size_t> lands[] = {{116, 1}, {122, 0}};
  for (auto [map, groups] : lands) {
    World(session()).enterMap(map);
    step(0.5);
    EXPECT_EQ(bounties.getMapRewardBoss().size(), groups) << map;
    EXPECT_EQ(widget("HudBountyView", "btnBounty").visible, groups > 0) << map;
  }
}
TEST_F(Bounties, newTasksKeepTheAcceptedOneUntilTheNextDay) {
  offer(2, 3, 5, BOUNTY_UNDER_WAY);
  send<c2s::boss_reward_flush_task>();
  step(0.1);
  EXPECT_EQ(bounties.getCurRewardTaskId(), 3);
  EXPECT_EQ(bounty(BOUNTY_REFRESHED), 1);
  getServer().calendar.ahead += Time::day;
  getServer().sendCalendar();
  step(0.1);
  EXPECT_EQ(bounties.getCurRewardTaskId(), 0);
  EXPECT_EQ(bounty(BOUNTY_REFRESHED), 0);
}
TEST_F(Bounties, finishingAtOnceIsPaidOnce) {
  offer(2, 3, 5, BOUNTY_UNDER_WAY);
  const i64 before = myself().owned(Diamond);
  for (int n = 0; n < 2; ++n) send<c2s::boss_reward_opr_task>(i64(BOUNTY_FINISH), i64(2));
  step(0.1);
  EXPECT_TRUE(bounties.taskIsAchivement(3));
  EXPECT_EQ(myself().owned(Diamond), before - BossRewardConst::QUICK_FINISH_COST_YB);
}
TEST_F(Bounties, earnedRewardsComeWithTheNewDay) {
  offer(2, 3, 5, BOUNTY_UNDER_WAY);
  set(BOUNTY_KILLS, 1);
  set(BOUNTY_STARS, 10);
  const auto owned = [](const Item& item) { return the<BagController>().getItemCount(item.item_type); };
  const auto task = BossRewardConst::X_PRIZE_CFG(5, BossRewardConst::currentStage())[1], stars = BossRewardConst::X_EXTRA_PRIZE().award[0];
  const i64 before = owned(task), boxes = owned(stars);
  getServer().calendar.ahead += Time::day;
  getServer().sendCalendar();
  step(0.1);
  EXPECT_EQ(owned(task), before + task.item_num);
  EXPECT_GE(owned(stars), boxes + stars.item_num);
}
TEST_F(Bounties, aFinishedTaskIsCelebratedOnce) {
  const auto celebrations = [this] {
    if (!the<ViewManager>().isOpened("EffectLayer")) return i64(0);
    const auto playing = effects("EffectLayer", "place");
    return i64(std::ranges::count(playing, 99997));
  };
  offer(1, 1, 4, BOUNTY_UNDER_WAY);
  set(BOUNTY_KILLS, 0);
  step(0.1);
  EXPECT_EQ(celebrations(), 0);
  set(BOUNTY_KILLS, 1);
  step(0.1);
  EXPECT_EQ(celebrations(), 1);
  set(BOUNTY_STARS, 3);
  step(0.1);
  EXPECT_EQ(celebrations(), 1);
}

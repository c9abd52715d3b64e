#include <set>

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
  struct Bounty {
    i64 slot, task, stars, state = BOUNTY_OFFERED;
  };
  void offer(const Bounty& b) {
    set(BOUNTY_TASK + b.slot, b.task);
    set(BOUNTY_STAR + b.slot, b.stars);
    set(BOUNTY_STATE + b.slot, b.state);
  }
  /// Offers a task, and opens the page. Returns the path of the task's card there.
  std::string showOffer(const Bounty& b) {
    offer(b);
    the<ViewManager>().open("BossRewardBaseView");
    step(0.5);
    return ::text("taskList.%s.", b.slot - 1);
  }
  void press(std::string_view widget) {
    click(page, widget);
    step(0.1);
  }
  void finish(i64 slot) {
    set(BOUNTY_STATE + slot, BOUNTY_CLAIMED);
    set(BOUNTY_ACCEPTED, 0);
  }
  /// The widgets that lie now where that button was. A second press at the same place hits one of them.
  static std::set<const Widget*> widgetsAt(const Rect& button) {
    std::set<const Widget*> found;
    for (const float across : {0.02f, 0.5f, 0.98f})
      for (const float down : {0.02f, 0.5f, 0.98f})
        found.insert(the<Screen>().widgetAt(button.x + button.width * across, button.y + button.height * down));
    return found;
  }
};

TEST_F(Bounties, bountiesAreAcceptedHuntedAndPaid) {
  constexpr i64 task = 3, field = 108, boss = 1080200;  // the task to kill this boss, and where it lives
  offer({.slot = 2, .task = task, .stars = 5});
  set(BOUNTY_STARS, 12);
  the<ViewManager>().open("BossRewardBaseView");
  press("taskList.1.notAccept.btnJQRW");
  EXPECT_EQ(bounties.getCurRewardTaskId(), task);
  press("taskList.0.notAccept.btnJQRW");
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"请先完成已接取的任务"});
  press("taskList.1.haveAccept.notFinish.btnQWJS");
  EXPECT_EQ(the<MainPlayData>().mapId, field);
  EXPECT_FALSE(the<ViewManager>().isOpened("BossRewardBaseView"));

  EXPECT_EQ(std::ranges::count(bounties.getCurMapCanKillMonster(task), boss), 1);
  ASSERT_FALSE(bounties.getMapRewardBoss().empty());
  EXPECT_TRUE(bounties.isRewardBoss(boss));
  click("HudBountyView", "btnBounty");
  click("bossRewardPlane", "bosslist.0");
  step(60);  // the character goes there and kills the boss by itself
  ASSERT_TRUE(bounties.taskIsAchivement(task));
  EXPECT_FALSE(the<ViewManager>().isOpened("bossRewardPlane"));
  EXPECT_TRUE(bounties.checkZZtipsRed());  // the reward of the task waits

  the<ViewManager>().open("BossRewardBaseView");
  const auto prize = BossRewardConst::X_PRIZE_CFG(5, BossRewardConst::currentStage());
  const i64 had = the<BagController>().getItemCount(prize[0].item_type);
  press("taskList.1.haveAccept.btnLQJL");
  EXPECT_EQ(the<BagController>().getItemCount(prize[0].item_type), had + prize[0].item_num);
  EXPECT_EQ(bounties.getCurRewardTaskId(), 0);
  EXPECT_TRUE(bounties.checkZZtipsRed2());  // the star prize waits
  press("boxReward");
  EXPECT_FALSE(bounties.checkZZtipsRed2());
}
/// Players press the same place again to go to the bosses of the accepted bounty.
TEST_F(Bounties, theGoButtonReplacesTheAcceptButton) {
  for (const i64 slot : {1, 2, 3}) {
    const std::string card = showOffer({.slot = slot, .task = 1, .stars = 5});
    const Rect accept = widget(page, card + "notAccept.btnJQRW").getWorldRect();
    press(card + "notAccept.btnJQRW");
    const Widget& go = widget(page, card + "haveAccept.notFinish.btnQWJS");
    ASSERT_TRUE(go.isShown());
    EXPECT_EQ(widgetsAt(accept), std::set{&go}) << slot;
    finish(slot);
  }
}
/// Before a task of four stars is accepted, a question comes. Players press the place of its button again, too, and that must not pay a
/// hundred diamonds to finish the task.
TEST_F(Bounties, noButtonThatCostsDiamondsLiesWhereTheQuestionWas) {
  for (const i64 slot : {1, 2, 3}) {
    const std::string card = showOffer({.slot = slot, .task = 1, .stars = 4});
    press(card + "notAccept.btnJQRW");
    const Rect yes = widget("QuestionView", "btnSecond").getWorldRect();
    click("QuestionView", "btnSecond");
    step(0.5);
    ASSERT_TRUE(widget(page, card + "haveAccept.notFinish.btnQWJS").isShown());
    for (const auto* under : widgetsAt(yes)) EXPECT_TRUE(!under || under->name != "btnLJWC") << slot;
    finish(slot);
  }
}
TEST_F(Bounties, acceptingATaskWithFewStarsAsksFirst) {
  offer({.slot = 1, .task = 1, .stars = 4});
  the<ViewManager>().open("BossRewardBaseView");
  press("taskList.0.notAccept.btnJQRW");
  constexpr auto cancel = "btnFirst";
  click("QuestionView", cancel);
  EXPECT_TRUE(sent<c2s::boss_reward_opr_task>().empty());
}
/// The button btnLJSX replaces all tasks that are offered.
TEST_F(Bounties, replacingATaskWithFiveStarsAsksFirst) {
  offer({.slot = 1, .task = 1, .stars = 4});
  offer({.slot = 2, .task = 2, .stars = 5});
  offer({.slot = 3, .task = 3, .stars = 2});
  the<ViewManager>().open("BossRewardBaseView");
  press("btnLJSX");
  constexpr auto cancel = "btnSecond";
  click("QuestionView", cancel);
  EXPECT_TRUE(sent<c2s::boss_reward_flush_task>().empty());

  set(BOUNTY_STATE + 2, BOUNTY_CLAIMED);  // the task with five stars is done
  step(0.1);
  press("btnLJSX");
  EXPECT_EQ(sent<c2s::boss_reward_flush_task>().size(), 1u);
}
TEST_F(Bounties, nothingIsAcceptedOrReplacedBeyondTheDaysLimit) {
  offer({.slot = 1, .task = 1, .stars = 4});
  the<ViewManager>().open("BossRewardBaseView");
  set(BOUNTY_ACCEPTED, BossRewardConst::BOSS_REWARD_DAY_TIMES);
  step(0.1);
  dropTips(*this);
  press("btnLJSX");
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"今天任务已达上限，不可刷新"});
  press("taskList.0.notAccept.btnJQRW");
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"今日完成次数已达上限"});

  set(BOUNTY_REFRESHED, BossRewardConst::BOSS_REWARD_FREE_FRESH_TIMES);
  const i64 before = myself().owned(Diamond);
  send<c2s::boss_reward_flush_task>();  // without the page, which would refuse this itself
  step(0.1);
  EXPECT_EQ(myself().owned(Diamond), before);
  EXPECT_EQ(bounty(BOUNTY_REFRESHED), BossRewardConst::BOSS_REWARD_FREE_FRESH_TIMES);
}
TEST_F(Bounties, aTouchOpensTheListHoweverItWasClosed) {
  offer({.slot = 2, .task = 3, .stars = 5, .state = BOUNTY_UNDER_WAY});
  constexpr i64 fieldOfItsBosses = 108;
  World(session()).enterMap(fieldOfItsBosses);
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
  offer({.slot = 2, .task = 11, .stars = 5, .state = BOUNTY_UNDER_WAY});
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
  offer({.slot = 2, .task = 3, .stars = 5, .state = BOUNTY_UNDER_WAY});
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
  constexpr i64 slot = 2, task = 3;
  offer({.slot = slot, .task = task, .stars = 5, .state = BOUNTY_UNDER_WAY});
  const i64 before = myself().owned(Diamond);
  for (int n = 0; n < 2; ++n) send<c2s::boss_reward_opr_task>(i64(BOUNTY_FINISH), slot);
  step(0.1);
  EXPECT_TRUE(bounties.taskIsAchivement(task));
  EXPECT_EQ(myself().owned(Diamond), before - BossRewardConst::QUICK_FINISH_COST_YB);
}
TEST_F(Bounties, earnedRewardsComeWithTheNewDay) {
  offer({.slot = 2, .task = 3, .stars = 5, .state = BOUNTY_UNDER_WAY});
  set(BOUNTY_KILLS, 1);
  set(BOUNTY_STARS, 10);
  const auto owned = [](const Item& item) { return the<BagController>().getItemCount(item.item_type); };
  // coins of the task, and the chests of the star prize
  const Item ofTask = BossRewardConst::X_PRIZE_CFG(5, BossRewardConst::currentStage())[1];
  const Item ofStars = BossRewardConst::X_EXTRA_PRIZE().award[0];
  const i64 before = owned(ofTask);
  const i64 chests = owned(ofStars);
  getServer().calendar.ahead += Time::day;
  getServer().sendCalendar();
  step(0.1);
  EXPECT_EQ(owned(ofTask), before + ofTask.item_num);
  EXPECT_GE(owned(ofStars), chests + ofStars.item_num);  // the task gives such a chest, too
}
TEST_F(Bounties, aFinishedTaskIsCelebratedOnce) {
  const auto celebrations = [this] {
    constexpr i64 completion = 99997;
    if (!the<ViewManager>().isOpened("EffectLayer")) return i64(0);
    const auto playing = effects("EffectLayer", "place");
    return i64(std::ranges::count(playing, completion));
  };
  offer({.slot = 1, .task = 1, .stars = 4, .state = BOUNTY_UNDER_WAY});
  set(BOUNTY_KILLS, 0);
  step(0.1);
  EXPECT_EQ(celebrations(), 0);
  set(BOUNTY_KILLS, 1);
  step(0.1);
  EXPECT_EQ(celebrations(), 1);
  set(BOUNTY_STARS, 3);  // another change while the task is finished
  step(0.1);
  EXPECT_EQ(celebrations(), 1);
}

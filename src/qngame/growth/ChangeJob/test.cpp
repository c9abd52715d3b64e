#include "core/ui/reddot.h"
#include "localserver/belongings.h"
#include "localserver/dungeon.h"
#include "localserver/growth.h"
#include "localserver/modules.h"
#include "localserver/turns.h"
#include "localserver/world.h"
#include "playing.h"
#include "qngame/dungeons/BossSystem/messages.h"
#include "qngame/growth/ChangeJob/ChangeJobController.h"
#include "qngame/growth/ForgingSystem/messages.h"
#include "qngame/growth/Hero/messages.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/world/Scene/HeadTitle.h"
#include "qngame/world/Skill/SkillConsts.h"
#include "qngame/world/Skill/SkillController.h"
#include "seen.h"

namespace {
struct ClassChanges : Playing {
  ClassChanges() { login(Warrior, 300); }
  static ClassChange now(bool hero = false) { return ClassChange({myself(), hero}, ClassChange::kinds[hero]); }
  void set(ModuleType module, i64 key, i64 value) {
    setModule(session(), module, key, value);
    step(0.1);
  }
  void giveMoney(i64 amount) {
    Belongings(session()).give(YuanBao, amount);
    step(0.1);
  }
  void spendAllYuanbao() {
    Belongings own(session());
    EXPECT_TRUE(own.spend(YuanBao, own.money(YuanBao)));
    step(0.1);
  }
  /// Fulfils all conditions of the first stage, except its trial.
  void fulfilAllButTheTrial() {
    auto& enhanced = session().character.part<s2c::addition_info>();
    enhanced.level = List(10, 10);
    session().send(enhanced);
    setAttributes(session(), OfPlayer, {ROLEATTRIB_JINGJIE_LEVEL}, {3});
    step(0.1);
  }
  void winTrial() {
    send<c2s::enter_zz_chall_fb>(1);
    step(0.2);
    for (int blows = 0; blows < 400 && World(session()).countFoes(); ++blows) {
      World(session()).beatFoes(100000);
      step(0.05);
    }
    step(timeToLoot + 0.3);
  }
  /// Closes the popups about the trial's map and its prize.
  static void closeTrialPopups() {
    for (auto view : {"MapOpenView", "TipsGBBossSuc"}) the<ViewManager>().close(view);
  }
  /// Wins the trial, and commits all four tasks of the first stage in ChangeJobView.
  void commitAllTasks() {
    winTrial();
    EXPECT_TRUE(comes("ChangeJobReachView"));  // invites the player to ChangeJobView
    closeTrialPopups();
    the<ViewManager>().open("ChangeJobView");
    for (int i = 0; i < 4; ++i) {
      EXPECT_FALSE(widget("ChangeJobView", "btn_up").visible) << "the stage can't be paid yet";
      click("ChangeJobView", "taskList.0.btnGo");  // tasks that can be committed come first
      step(0.2);
    }
  }
};
}  // namespace

TEST_F(ClassChanges, onlyTheNextStageAsksForItsTrial) {
  constexpr i64 firstTrial = 203;  // a type of task
  // This question doesn't return a number, but whether the task is still to be done.
  const auto mustWinTrialFor = [](i64 stage) { return ask(Ask::getSubTaskFinishedNum{stage, firstTrial}); };
  fulfilAllButTheTrial();
  EXPECT_TRUE(mustWinTrialFor(1));
  EXPECT_FALSE(mustWinTrialFor(2));
  winTrial();
  EXPECT_FALSE(mustWinTrialFor(1));
}
/// The first stage has four tasks; the last one is to win the trial.
TEST_F(ClassChanges, aTaskCanOnlyBeCommittedOnceItIsDone) {
  fulfilAllButTheTrial();
  spendAllYuanbao();                                                         // only the stage costs yuanbao, not its tasks
  EXPECT_TRUE(the<RedDotManager>().isRedByCheck("checkZhuanZhiRedPlayer"));  // three tasks can be committed
  send<c2s::commit_zz_task>(4);
  step(0.1);
  EXPECT_FALSE(now().tasks[3].committed) << "the trial hasn't been won yet";
}
TEST_F(ClassChanges, theStageIsPaidOnceAllTasksAreCommitted) {
  fulfilAllButTheTrial();
  spendAllYuanbao();
  commitAllTasks();
  dropTips(*this);
  click("ChangeJobView", "btn_up");
  EXPECT_EQ(tipsSeen(*this).size(), 1u);  // the tip says where to get money
  EXPECT_TRUE(sent<c2s::finish_turn_post>().empty());
  EXPECT_FALSE(widget("ChangeJobView", "btn_up").flashing);
  giveMoney(20000);
  EXPECT_TRUE(widget("ChangeJobView", "btn_up").flashing);
  click("ChangeJobView", "btn_up");
  step(0.2);
  EXPECT_TRUE(isOpen("ChangeJobSucView"));
  EXPECT_EQ(now().stage, 1);
  EXPECT_EQ(the<MainPlayData>().zhuanZhiLevel, 1);
  EXPECT_EQ(the<MainPlayData>().getPlayerMoneyByType(YuanBao), 0);
  EXPECT_TRUE(std::ranges::none_of(now().tasks, &ClassChange::Task::committed)) << "the tasks of the next stage";
}
/// A popup invites the player to the next stage. Other windows interrupt it, and it usually returns after them.
TEST_F(ClassChanges, anInterruptedInvitationDoesNotReturnForAReachedStage) {
  fulfilAllButTheTrial();
  giveMoney(20000);
  commitAllTasks();  // in a window, which interrupts the popup
  click("ChangeJobView", "btn_up");
  step(0.2);
  ASSERT_EQ(now().stage, 1);
  for (auto view : {"ChangeJobSucView", "ChangeJobView"}) the<ViewManager>().close(view);
  EXPECT_FALSE(comes("ChangeJobReachView"));
}
TEST_F(ClassChanges, noticeLeadsToTheClassChange) {
  fulfilAllButTheTrial();
  winTrial();
  closeTrialPopups();
  ASSERT_TRUE(comes("ChangeJobReachView"));
  click("ChangeJobReachView", "btn_ck");
  step(5);  // until the player has come to the NPC who opens the window
  ASSERT_TRUE(isOpen("ChangeJobBaseView"));
  EXPECT_TRUE(isOpen("ChangeJobView"));  // although the page before it has rewards to claim
}
TEST_F(ClassChanges, noticeShowsTheWeaponOfThePlayersJob) {
  restart();
  login(Mage, 300);
  the<ViewManager>().open("ChangeJobReachView");
  ASSERT_TRUE(comes("ChangeJobReachView"));
  const i64 award = table<TurnPostData>().find(1)->award_item;
  const i64 weaponOfMages = getMainPlayerEquip(award);
  EXPECT_NE(weaponOfMages, award);
  EXPECT_EQ(effects("ChangeJobReachView", "model"), List{showEffectOf(getItemData(weaponOfMages)->animation)});
}
TEST_F(ClassChanges, classIsKeptAfterARestart) {
  set(MODULE_TYPE_TURNPOST, TURNPOST_STAGE, 5);
  restart();
  login(Warrior, 300);
  EXPECT_EQ(the<MainPlayData>().zhuanZhiLevel, 5);
}
TEST_F(ClassChanges, committedTaskStaysDoneInALockedStage) {
  fulfilAllButTheTrial();
  send<c2s::commit_zz_task>(1);
  step(0.1);
  setTurns(session(), OfPlayer, 5);
  step(0.1);
  EXPECT_EQ(now().locked, "主角6转开启转职I");
  EXPECT_FALSE(the<RedDotManager>().isRedByCheck("checkZhuanZhiRedPlayer"));
  EXPECT_TRUE(now().tasks[0].committed);
  EXPECT_FALSE(now().tasks[0].isReached());  // this task asks for six turns, too
}
TEST_F(ClassChanges, aLockedStageHasANumberEvenWhereRomanOnesEnd) {
  set(MODULE_TYPE_TURNPOST, TURNPOST_STAGE, 22);
  EXPECT_EQ(now().locked, "主角50转开启转职二十三阶");
}
/// The strip begins with the current stage, and near the last stage it ends with that. Stage 13 is a special case of the page without a
/// known reason: there, the strip begins one stage earlier.
TEST_F(ClassChanges, stripShowsTheStagesAroundTheCurrentOne) {
  the<ViewManager>().open("ChangeJobView");
  for (auto& [stage, first] : {std::pair(0, "一阶"), {1, "一阶"}, {5, "五阶"}, {13, "十二阶"}, {14, "十四阶"}, {30, "二十七阶"}}) {
    set(MODULE_TYPE_TURNPOST, TURNPOST_STAGE, stage);
    EXPECT_EQ(text("ChangeJobView", "stageList.0.name"), first) << stage;
  }
}
TEST_F(ClassChanges, heroNeedsAnItemAndGetsAReward) {
  the<ViewManager>().open("HeroChangeJobBaseView");
  set(MODULE_TYPE_HERO_TURNPOST, TURNPOST_STAGE, 2);
  EXPECT_EQ(text("HeroChangeJobView", "btnGet"), "3阶领取");
  click("HeroChangeJobView", "btn_up");
  EXPECT_TRUE(isOpen("GetWayView"));  // the missing item is reported before the tasks
  the<ViewManager>().close("GetWayView");
  set(MODULE_TYPE_HERO_TURNPOST, TURNPOST_STAGE, 3);
  const i64 award = now(OfHero).reward.item;
  const i64 had = Belongings(session()).count(award);
  const auto isLit = [] { return the<RedDotManager>().isRedById(100181100); };  // the badge on the hero's page for the class change
  step(0.5);
  EXPECT_TRUE(isLit());
  click("HeroChangeJobView", "btnGet");
  step(0.5);
  EXPECT_EQ(Belongings(session()).count(award), had + 1);
  EXPECT_FALSE(now(OfHero).reward.can);
  EXPECT_FALSE(isLit());
}
TEST_F(ClassChanges, aTaskWithoutWordsCountsToo) {
  constexpr i64 turns = 55, meridians = 62;  // types of goals
  the<ConfigManager>().replace("HeroTurnPostData",
                               ::text("level:i\treq_types:l\treq_values:l\treq_values1:l\ttask_des:s\tjump_id:l\treq_item_type:i\t"
                                      "req_item_num:i\tattr_id:i\taward_item:i\n1\t%s,%s\t2,20\t\t英雄达到2转\t\t%s\t1\t0\t0",
                                      turns, meridians, i64(YuanBao)));
  const auto change = now(OfHero);
  ASSERT_EQ(change.tasks.size(), 2u);
  EXPECT_TRUE(change.tasks[0].isReached());
  EXPECT_FALSE(change.tasks[1].isReached());
  EXPECT_EQ(change.steps.front().can().why, "不满足转职条件");
}
TEST_F(ClassChanges, heroTaskIsAnnouncedOnce) {
  set(MODULE_TYPE_HERO_TURNPOST, TURNPOST_STAGE, 5);
  const auto task = now(OfHero).tasks.front();  // this task needs turns of reincarnation
  const auto announced = [&] {                  // how many of the lines on the screen announce the task
    int lines = 0;
    if (the<ViewManager>().isOpened("GainTips"))
      for (int line = 1; line <= 3; ++line)
        if (plainText(text("GainTips", ::text("line_%s.lab", line))) == ::text("%s已完成", task.words)) ++lines;
    the<ViewManager>().close("GainTips");
    return lines;
  };
  const auto turn = [&](i64 turns) {
    setTurns(session(), OfHero, turns);
    step(0.2);
  };
  turn(task.need - 1);
  EXPECT_EQ(announced(), 0);
  turn(task.need);
  EXPECT_EQ(announced(), 1);
  turn(task.need + 1);
  EXPECT_EQ(announced(), 0);
  restart();
  login(Warrior, 300);
  EXPECT_EQ(announced(), 0);
}
TEST_F(ClassChanges, combinedSkillRisesWithTheStage) {
  const auto level = [] {
    const auto skill = the<SkillController>().getSkillInfo(getTheLegendSkillId());
    return skill ? skill->level : 0;
  };
  const auto press = [&] {
    the<ViewManager>().open("ChangeJobBaseView");
    the<ViewManager>().open("HeJiSkillView");
    click("HeJiSkillView", "btnUp");
  };
  constexpr auto news = "ChangeTipView";  // says that the skill has risen
  spendAllYuanbao();
  dropTips(*this);
  press();
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"转职等级不足"});  // the low stage is reported first, although money is missing, too

  set(MODULE_TYPE_TURNPOST, TURNPOST_STAGE, 1);
  giveMoney(ChangeJobConst::x_hj_magic_req_gold(1));
  EXPECT_TRUE(the<RedDotManager>().isRedByCheck("checkHeJiSkillRed"));
  press();
  EXPECT_FALSE(isOpen(news)) << "the server hasn't answered yet";
  step(0.2);
  EXPECT_EQ(level(), 1);
  for (auto window : {"HeJiSkillView", "ChangeJobBaseView"}) the<ViewManager>().close(window);
  EXPECT_TRUE(comes(news));
  EXPECT_FALSE(the<RedDotManager>().isRedByCheck("checkHeJiSkillRed"));

  const i64 skillBefore = getTheLegendSkillId();
  const i64 otherJob = the<MainHeroData>().job == Mage ? Taoist : Mage;
  send<c2s::resel_hero>(lookOf({otherJob, Male}));
  step(0.3);
  EXPECT_NE(getTheLegendSkillId(), skillBefore);
  EXPECT_EQ(level(), 1) << "with another hero, the level stays";
}
constexpr i64 secondRealm = 4;  // the level at which it begins: each realm has three levels
TEST_F(ClassChanges, newTitleFliesToThePlayersHead) {
  the<ViewManager>().open("JingJieView");  // players rise to the next realm in this window
  setAttributes(session(), OfPlayer, {ROLEATTRIB_JINGJIE_LEVEL}, {secondRealm});
  step(0.1);
  server(s2c::option_suc{OP_JINGJIE_SUC});
  step(0.1);
  EXPECT_EQ(the<HeadTitle>().getWords(), "境界二重") << "the title is worn at once; it is taken off only while it flies";
  the<ViewManager>().close("GetTitleView");
  step(0.1);
  EXPECT_FALSE(isOpen("TitleFlyView")) << "JingJieView is still open: the title should fly once no window is";

  the<ViewManager>().closeOtherView();
  ASSERT_TRUE(isOpen("TitleFlyView"));
  EXPECT_EQ(the<HeadTitle>().getWords(), "") << "the title hasn't arrived yet";
  step(1.2);
  EXPECT_FALSE(isOpen("TitleFlyView"));
  EXPECT_EQ(the<HeadTitle>().getWords(), "境界二重");
}
TEST_F(ClassChanges, noTitleHoversAboveAFallenPlayer) {
  setAttributes(session(), OfPlayer, {ROLEATTRIB_JINGJIE_LEVEL}, {secondRealm});
  step(0.1);
  ASSERT_EQ(the<HeadTitle>().getWords(), "境界二重");
  World(session()).hurtPlayer(deadly);
  step(0.3);
  EXPECT_EQ(the<HeadTitle>().getWords(), "");
}
TEST_F(ClassChanges, titleFromAnItemIsWornBesideTheRealmsTitle) {
  constexpr i64 ofFirstPayment = 60360301, ofLogins = 60360303;
  setAttributes(session(), OfPlayer, {ROLEATTRIB_JINGJIE_LEVEL}, {secondRealm});
  auto& bag = the<BagController>();
  const auto wear = [&](i64 title) {
    Belongings(session()).give(title);
    step(0.1);
    bag.useItem(bag.getItemDataByTypeId(title).at(0), 1);
    step(0.1);
  };
  wear(ofFirstPayment);
  EXPECT_EQ(the<HeadTitle>().getWords(), "境界二重·初露锋芒");
  wear(ofLogins);
  EXPECT_EQ(the<HeadTitle>().getWords(), "境界二重·一战成名");
  EXPECT_EQ(bag.getItemCount(ofFirstPayment), 1);  // the title can be put on again
  ASSERT_TRUE(Belongings(session()).take(ofLogins, 1));
  step(0.1);
  EXPECT_EQ(the<HeadTitle>().getWords(), "境界二重");  // the sold title has disappeared
}
TEST(ClassTitles, titlesDependOnJobAndStage) {
  TestClient client;
  const auto titleOnMap = ChangeJobController::getTitleImgByType;
  EXPECT_EQ(titleOnMap(Warrior, 0).picture, "");
  EXPECT_EQ(titleOnMap(Mage, 9).picture, "cj_job_2_9.png");
  EXPECT_EQ(titleOnMap(Mage, 12).picture, "cj_job_0_12.png");  // above stage 9, all jobs share the picture of job 0
  EXPECT_EQ(titleOnMap(Warrior, 20).effect, 0);
  EXPECT_EQ(titleOnMap(Warrior, 21).effect, 79121);  // above stage 20, an effect replaces the picture

  const auto titleInWindow = ChangeJobController::getViewTitleImgByType;
  constexpr i64 noJob = 3;
  EXPECT_EQ(titleInWindow(noJob, 1), "role_cj_job_0_1.png");  // at stage 1, all jobs share a picture, too
  EXPECT_EQ(titleInWindow(Taoist, 5), "role_cj_job_4_5.png");
}

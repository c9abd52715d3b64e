#include "core/data/time.h"
#include "localserver/additions.h"
#include "localserver/belongings.h"
#include "localserver/dungeon.h"
#include "localserver/modules.h"
#include "localserver/world.h"
#include "playing.h"
#include "qngame/dungeons/BossSystem/constData/BossSystemConst.h"
#include "qngame/dungeons/WZZL/WZZLController.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/world/AI/AIController.h"
#include "seen.h"

namespace {
struct LordRoads : Playing {
  LordRoads() { login(Warrior, 300); }
  void set(ModuleType type, std::initializer_list<std::pair<i64, i64>> values) {
    for (auto [key, value] : values) setModule(session(), type, key, value);
    step(0.1);
  }
  static LordRoad road() { return LordRoad(myself()); }
};
}  // namespace

TEST_F(LordRoads, thePrizeOfAChapterLeadsToTheNextOne) {
  // All three tasks of this chapter are done, but only the prize of the third has been taken.
  constexpr i64 killsForFirst = LORD_ROAD_KILLS + 1;
  constexpr i64 killsForSecond = LORD_ROAD_KILLS + 2;
  constexpr i64 prizeOfThird = i64(1) << 3;
  set(MODULE_TYPE_LORD_ROAD, {{LORD_ROAD_STAGE, 4}, {killsForFirst, 3}, {killsForSecond, 3}, {LORD_ROAD_CLAIMED, prizeOfThird}});
  EXPECT_TRUE(the<WZZLController>().checkRed());
  the<ViewManager>().open("WZZLView");
  EXPECT_EQ(text("WZZLView", "taskList.0.btnGet"), "领取奖励");
  const auto claimPrizeOfChapter = [this] { click("WZZLView", "btn_up"); };
  claimPrizeOfChapter();
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"完成章节所有任务可领取"});

  for (int task = 1; task <= 2; ++task) {  // a claimed task moves to the end of the list, and the next one takes its place
    click("WZZLView", "taskList.0.btnGet");
    step(0.3);
  }
  claimPrizeOfChapter();
  step(0.3);
  EXPECT_EQ(road().getCurStage(), 5);
  EXPECT_EQ(road().getTaskPro(road().current()->tasks[0]), 0);
}
TEST_F(LordRoads, bossesCountWhileTheirTaskIsOpen) {
  // this chapter asks for three bosses of reincarnation and three of the combo set
  set(MODULE_TYPE_LORD_ROAD, {{LORD_ROAD_STAGE, 4}});
  const auto bosses = table<MonsterTypeData>().all();
  const auto boss = std::ranges::find(bosses, i64(ZSBOSS), &MonsterTypeData::boss_type)->id;
  constexpr i64 firstTask = 1;
  EXPECT_EQ(road().taskFor(boss), firstTask);
  EXPECT_TRUE(ask(Ask::checkIsTargetMonster{boss}));
  for (int n = 0; n < 5; ++n)
    for (auto* step : OnKill::inOrder()) step->tell(session(), boss);
  step(0.2);
  EXPECT_EQ(road().getTaskPro(road().current()->tasks[0]), 3);  // no more than the task asks for
  EXPECT_FALSE(road().taskFor(boss));
}
TEST_F(LordRoads, aForgingTaskLeadsToTheEquipmentThatCounts) {
  set(MODULE_TYPE_LORD_ROAD, {{LORD_ROAD_STAGE, 1}});
  the<ViewManager>().open("WZZLView");
  EXPECT_NE(text("WZZLView", "taskList.1.score").find("强化总等级"), std::string::npos);
  click("WZZLView", "taskList.1.btnGet");
  step(0.3);
  EXPECT_TRUE(the<ViewManager>().isOpened("EnhancedView")) << "the task counts the player's levels, not the hero's";
}
TEST_F(LordRoads, theMainScreenShowsTheTaskIfThePlayerWantsIt) {
  set(MODULE_TYPE_LORD_ROAD, {{LORD_ROAD_STAGE, 4}});
  the<ViewManager>().open("WZZLView");
  EXPECT_FALSE(widget("HudMainTaskView", "road").visible);
  click("WZZLView", "btn_check");
  EXPECT_NE(text("HudMainTaskView", "road").find("击杀转生BOSS"), std::string::npos);
  constexpr i64 allTaken = 0b1110;  // bit n: the prize of task n
  set(MODULE_TYPE_LORD_ROAD, {{LORD_ROAD_CLAIMED, allTaken}});
  EXPECT_NE(text("HudMainTaskView", "road").find("章节奖励可领取"), std::string::npos);
}
TEST_F(LordRoads, eachTaskLeadsToItsPlace) {
  for (auto& task : table<TrialTaskData>().all()) EXPECT_TRUE(TransportUtil::leadsAnywhere(task.jump_id)) << task.des;
  for (auto& chapter : getLordRoadConf())
    for (auto& task : chapter.tasks)
      for (i64 link : task.jumps) EXPECT_TRUE(TransportUtil::leadsAnywhere(link)) << task.des;
}
TEST_F(LordRoads, afterTheLastChapterNothingIsLeft) {
  set(MODULE_TYPE_LORD_ROAD, {{LORD_ROAD_STAGE, i64(getLordRoadConf().size()) + 1}});
  EXPECT_FALSE(road().checkRed());
  the<ViewManager>().open("WZZLView");
  EXPECT_EQ(text("WZZLView", "btn_up"), "已领取");
}
TEST_F(LordRoads, linksToTheTrialOpenAfterTheThirdChapter) {
  const std::string link = TransportUtil::wayTo(SYS_DAILY, 5);  // leads to the tab of the trial
  constexpr i64 ways = 1;                                       // the row of BottomData below, whose only link leads to the trial
  the<ConfigManager>().replace("BottomData", "bottom_id:i\tlink_id:l\n1\t1");
  the<ConfigManager>().replace("JumplinkData", ::text("id:i\tname:s\ticon:s\tjump_id:s\n1\t王者试炼\t\t%s", link));
  EXPECT_TRUE(TransportUtil::leadsAnywhere(link));
  EXPECT_FALSE(road().checkSysOpen_WZSL());
  EXPECT_FALSE(TransportUtil::checkCanShowGetWay(link));
  EXPECT_EQ(TransportUtil::whenLinksOpen(ways), "完成王者之路第三章开启");
  set(MODULE_TYPE_LORD_ROAD, {{LORD_ROAD_STAGE, 4}});
  EXPECT_TRUE(TransportUtil::checkCanShowGetWay(link));
  EXPECT_EQ(TransportUtil::whenLinksOpen(ways), "");
}
TEST_F(LordRoads, theTrialLeadsFromTasksToTheBossAndOn) {
  set(MODULE_TYPE_LORD_ROAD, {{LORD_ROAD_STAGE, 4}});
  // four tasks that ask for kills, all of them finished
  set(MODULE_TYPE_LORD_TRIAL, {{LORD_TRIAL_TASK + 1, 101},
                               {LORD_TRIAL_TASK + 2, 102},
                               {LORD_TRIAL_TASK + 3, 103},
                               {LORD_TRIAL_TASK + 4, 104},
                               {LORD_TRIAL_COUNT + 1, 5},
                               {LORD_TRIAL_COUNT + 2, 10},
                               {LORD_TRIAL_COUNT + 3, 60},
                               {LORD_TRIAL_COUNT + 4, 100},
                               {LORD_TRIAL_HP, 100},
                               {LORD_TRIAL_MAX_HP, 100},
                               {LORD_TRIAL_STAGE, 1}});
  EXPECT_TRUE(the<WZZLController>().checkWzslRed());
  the<ViewManager>().open("WZSLView");
  click("WZSLView", "btnFight");
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"完成试炼任务后可挑战试炼BOSS"});
  for (i64 task = 0; task < 4; ++task) {
    click("WZSLView", ::text("taskList.%s.btnGet", task));
    step(0.2);
  }
  click("WZSLView", "btnFight");
  step(0.5);
  const auto isFighting = [this] { return World(session()).countFoes() && !World(session()).isBeaten(); };
  double seconds = 0;
  for (; seconds < 60 && isFighting(); seconds += 0.25) {
    the<AIController>().setAIState(AI_STATA_KILLLMONSTER);
    step(0.25);
  }
  EXPECT_GT(seconds, 12) << "the boss of a trial should last for a while";
  step(timeToLoot + 0.5);
  EXPECT_TRUE(LordTrial(myself()).isTZBoss);
  the<ViewManager>().open("WZSLView");
  click("WZSLView", "btnGetAll");
  step(0.3);
  EXPECT_EQ(LordTrial(myself()).stage, 2);
  EXPECT_NE(text("WZSLView", "hpStr").find("100%"), std::string::npos);
}
/// The server sends the time in whole seconds, so the client's clock is a little late.
TEST_F(LordRoads, theBossRestsAfterAVictoryEvenIfTheClientsClockIsLate) {
  const auto rests = [this](i64 seconds) {
    set(MODULE_TYPE_LORD_TRIAL, {{LORD_TRIAL_STAGE, 1},
                                 {LORD_TRIAL_CLAIMED, 30},  // all four tasks
                                 {LORD_TRIAL_HP, 50},
                                 {LORD_TRIAL_MAX_HP, 100},
                                 {LORD_TRIAL_READY, i64(the<GameData>().getCurServerTime()) + seconds}});
    return LordTrial(myself()).bossRests;
  };
  EXPECT_FALSE(rests(-1));
  EXPECT_TRUE(rests(LordTrial::restsFor + 1));
  EXPECT_FALSE(rests(Time::day)) << "the clock was ahead when the boss won";
}
TEST_F(LordRoads, theBossCannotBeFoughtBeforeOrAfterTheTrial) {
  for (i64 stage : {0, 4}) {
    set(MODULE_TYPE_LORD_TRIAL, {{LORD_TRIAL_STAGE, stage}, {LORD_TRIAL_MAX_HP, 0}});
    the<ViewManager>().open("WZSLView");
    EXPECT_FALSE(widget("WZSLView", "btnFight").enabled) << stage;
    EXPECT_FALSE(widget("WZSLView", "btnGetAll").enabled) << stage;
    EXPECT_EQ(LordTrial(myself()).bossHpstr(), "0%");
    the<ViewManager>().close("WZSLView");
  }
}

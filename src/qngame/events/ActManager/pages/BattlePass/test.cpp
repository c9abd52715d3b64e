#include "core/update/places.h"
#include "localserver/additions.h"
#include "localserver/recharge.h"
#include "othertables.h"
#include "qngame/events/ActManager/pages/BattlePass/BattlePass.h"
#include "qngame/events/ActManager/testHall.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/item/gift.h"

TEST_F(Hall, bothPagesOfThePassSellExperience) {
  beDay(8);
  for (auto [page, view] : {std::pair(12, "ActSubType_1"), {13, "ActSubType_5"}}) {
    go(page);
    const i64 before = Belongings(session()).money(Diamond);
    const auto level = text(view, "levelLab");
    click(view, "buyExp");
    click("QuestionView", "btnFirst");
    step(0.1);
    EXPECT_LT(Belongings(session()).money(Diamond), before);
    EXPECT_NE(text(view, "levelLab"), level);
  }
}

/// The table of the tasks may list the levels, too, but only that of the pass says what experience costs.
TEST_F(OwnersHall, experienceCostsWhatThePageOfTasksNames) {
  constexpr std::string_view tasks = "type = 12, name = \"战令任务\",", rate = "x_exp_rate = 1,",
                             paidPrizes = ", cs_prize_types = {5, 60012004}";
  ASSERT_TRUE(
      changeTable("Festival1.table", tasks, ::text("%s x_zl_cfg = {{req_exp = 500, prize_types = {5}, prize_nums = {9}}},", tasks)));
  ASSERT_TRUE(changeTable("Festival1.table", rate, "x_exp_rate = 10,"));
  ASSERT_TRUE(changeTable("Festival1.table", paidPrizes, ", no_prize_types = {5, 60012004}"));
  login(Warrior, 300);
  goToTown();
  go(festivalTasksPage, SYS_FESTIVAL_1);
  click("FestivalType12", "levelBG.buyExp");
  EXPECT_NE(plainText(text("QuestionView", "lab")).find("花费50钻石购买500战令经验"), std::string::npos);
  const i64 before = owned(Diamond);
  click("QuestionView", "btnFirst");
  step(0.3);
  EXPECT_EQ(before - owned(Diamond), 50);

  // The first level has no paid prize, so the badge goes out once the free one is taken.
  constexpr i64 badge = 100145010;
  const Act pass = *hall.findAct(badge);
  setModule(session(), pass.module, pass.keys[BattlePass::Unlocked], 1);
  step(0.3);
  EXPECT_TRUE(hall.check_red_dot(badge));
  sendOperation(pass, 1);
  EXPECT_FALSE(hall.check_red_dot(badge));
}

TEST_F(Hall, passAndItsTasksLeadToEachOther) {
  struct Case {
    i64 page;
    int system;
    std::string_view pass, tasks;
  };
  // The festival's table says how the two pages find each other, but needn't: here, an update brings a table that doesn't.
  std::string festival = the<Files>().read("config/Festival1.table").value();
  for (std::string_view name : {"act_task_id = 12,", "act_task_id = 10,"}) festival.erase(festival.find(name), name.size());
  Files::write(packagePath() / "config/Festival1.table", festival);
  restart();
  login(Warrior, 300);
  beDay(8);
  for (auto& c : {Case{12, SYS_ACTIVITY, "ActSubType_1", "ActSubType_5"}, {10, SYS_FESTIVAL_1, "FestivalType10", "FestivalType12"}}) {
    go(c.page, c.system);
    click(c.pass, "taskBtn");
    ASSERT_TRUE(isOpen(c.tasks));
    click(c.tasks, "taskBtn");
    EXPECT_TRUE(the<ViewManager>().getOpenedUI(c.pass)->isShow());
  }
}

TEST_F(Hall, aFestivalCanNameItsItemsAndTheModuleOfItsPass) {
  constexpr i64 listed = 60490013, other = 60490002, module = 1077, exp = 21;
  std::string festival = the<Files>().read("config/Festival1.table").value();
  for (auto [before, added] : {std::pair("modules = {\n", "festival_items = {[60490013] = true}, "),
                               {"type = 10, name = \"节日战令\"", "module_key = 1077, module_dataId = {21, 22, 23, 24}, "},
                               {"type = 12, name = \"战令任务\"", "module_keys = {1077, 1078}, module_dataId = {21, 30, 60}, "}})
    festival.insert(festival.find(before), added);
  Files::write(packagePath() / "config/Festival1.table", festival);
  restart();
  login(Warrior, 300);
  go(10, SYS_FESTIVAL_1);
  click("FestivalType10", "buyExp");
  click("QuestionView", "btnFirst");
  step(0.3);
  EXPECT_GT(moduleValue(session(), ModuleType(module), exp), 0);
  const auto level = text("FestivalType10", "levelLab");
  EXPECT_EQ(level, "1");
  go(12, SYS_FESTIVAL_1);
  EXPECT_EQ(text("FestivalType12", "levelLab"), level);

  const std::string toFestival = TransportUtil::wayTo(SYS_FESTIVAL_1, 6), elsewhere = TransportUtil::wayTo(SYS_JIZHANBOSS, 1);
  EXPECT_FALSE(ask(Ask::isAfterItsFestival{listed, toFestival}));  // the item leads to the open festival
  EXPECT_TRUE(ask(Ask::isAfterItsFestival{other, toFestival}));    // it belongs to another festival, and is used itself
  EXPECT_FALSE(ask(Ask::isAfterItsFestival{other, elsewhere}));
}

TEST_F(Hall, onePressTakesThePrizesOfAllPassTasks) {
  constexpr int kills = 2000;  // enough for several tasks
  constexpr i64 badge = badgeOf(usualTasksPage);
  beDay(8);
  for (auto* onKill : OnKill::inOrder())
    for (int n = 0; n < kills; ++n) onKill->tell(session(), anyMonster);
  go(usualTasksPage);  // opens ActSubType_5
  ASSERT_GT(std::ranges::count_if(PassTasks(*hall.findAct(badge)).rows, isReady), 1);
  click("ActSubType_5", "btnGet");
  step(0.3);
  EXPECT_FALSE(firstReady(*hall.findAct(badge)));
}

TEST_F(Hall, taskToSpendDiamondsLeadsToTheShop) {
  struct Case {
    i64 merges, page;
    int system;
    std::string_view view;
  };
  for (auto& c :
       {Case{0, 13, SYS_ACTIVITY, "ActSubType_5"}, {1, 33, SYS_ACTIVITY, "ActSubType_5"}, {0, 12, SYS_FESTIVAL_1, "FestivalType12"}}) {
    beDay(8, c.merges);
    go(c.page, c.system);
    ASSERT_EQ(text(c.view, "dailyTaskList.3.desc").find("今日消费"), 0u);
    click(c.view, "dailyTaskList.3.btnGet");
    EXPECT_TRUE(isOpen("newMallBaseView")) << c.page;
    the<ViewManager>().close("newMallBaseView");
  }
}

/// Each pass has a task to kill monsters since its beginning, and one to kill monsters today.
TEST_F(Hall, eachPassCountsSeparately) {
  const auto killMonsters = [this](int count) {
    for (int n = 0; n < count; ++n)
      for (auto* onKill : OnKill::inOrder()) onKill->tell(session(), anyMonster);
    step(0.1);
  };
  const auto countOf = [this](i64 pass, bool today) -> i64 {
    for (auto& task : PassTasks(*hall.findAct(pass)).rows)
      if (task.daily == today && task.desc.find("击杀") != task.desc.npos) return task.have;
    throw Error("the pass has no such task");
  };
  constexpr i64 hallPass = badgeOf(13);
  constexpr i64 festivalPass = 100145012;
  constexpr bool today = true;
  beDay(7);  // the festival's pass has begun by now, the hall's begins on the next day
  killMonsters(20);
  getServer().calendar.ahead += Time::day;  // midnight passes
  beDay(8);
  killMonsters(30);
  EXPECT_EQ(countOf(hallPass, !today), 30);
  EXPECT_EQ(countOf(hallPass, today), 30);
  EXPECT_EQ(countOf(festivalPass, !today), 20 + 30);
  EXPECT_EQ(countOf(festivalPass, today), 30);
}

/// A player who does all tasks each day reaches the last prize without buying experience.
TEST_F(Hall, allTasksTogetherFillThePass) {
  constexpr i64 hallPass = badgeOf(13);
  constexpr i64 hallPassAfterMerge = badgeOf(33);
  constexpr i64 festivalPass = 100145012;
  for (auto [badge, merges] : {std::pair<i64, i64>{hallPass, 0}, {hallPassAfterMerge, 1}, {festivalPass, 0}}) {
    beDay(8, merges);
    const Act act = *hall.findAct(badge);
    const i64 days = i64((act.end - act.begin) / Time::day);
    i64 steps = 0;
    for (auto& chain : literal<std::vector<PassTasks::Chain>>(act["x_final_task"])) steps += std::ssize(chain.list);
    const i64 daily = std::ssize(literal<std::vector<PassTasks::Daily>>(act["x_daily_task"]));
    EXPECT_GE(steps * PassTasks::experienceOf(act, false) + days * daily * PassTasks::experienceOf(act, true),
              PassTasks(act).pass.levels->back().req_exp);
  }
}

/// A player who has the pass already gets diamonds for a second payment, and not the experience once more.
TEST_F(Hall, unlockingAPassBringsExperienceOnce) {
  constexpr i64 unlocksPass = 1001;
  beDay(8);
  const auto gained = [this] {
    const i64 before = characterOf(OfPlayer).exp;
    recharge(session(), unlocksPass);
    step(0.1);
    return characterOf(OfPlayer).exp - before;
  };
  EXPECT_EQ(gained(), BattlePass::comesAtOnce.num);
  EXPECT_EQ(gained(), 0);
}

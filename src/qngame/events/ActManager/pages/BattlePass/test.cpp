#include "localserver/additions.h"
#include "qngame/events/ActManager/pages/BattlePass/BattlePass.h"
#include "qngame/events/ActManager/testHall.h"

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

TEST_F(Hall, onePressTakesThePrizesOfAllPassTasks) {
  beDay(8);
  for (auto* done : OnKill::inOrder())
    for (int n = 0; n < 2000; ++n) done->tell(session(), anyMonster);
  go(13);
  ASSERT_GT(std::ranges::count_if(PassTasks(*hall.findAct(badgeOf(13))).rows, isReady), 1);
  click("ActSubType_5", "btnGet");
  step(0.3);
  EXPECT_FALSE(firstReady(*hall.findAct(badgeOf(13))));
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

TEST_F(Hall, eachPassCountsSeparately) {
  const auto kill = [this](int monsters) {
    while (monsters--)
      for (auto* kill : OnKill::inOrder()) kill->tell(session(), anyMonster);
    step(0.1);
  };
  const auto killed = [this](i64 badge) {  // slain monsters since the pass began, and today
    std::optional<i64> sinceBegin, today;
    for (auto& row : PassTasks(*hall.findAct(badge)).rows) {
      auto& count = row.daily ? today : sinceBegin;
      if (!count && row.desc.find("击杀") != row.desc.npos) count = row.have;
    }
    return List{sinceBegin.value(), today.value()};
  };
  constexpr i64 hallPass = badgeOf(13), festivalPass = 100145012;
  beDay(7);
  kill(20);
  getServer().calendar.ahead += Time::day;  // midnight passes
  beDay(8);
  kill(30);
  EXPECT_EQ(killed(hallPass), (List{30, 30}));
  EXPECT_EQ(killed(festivalPass), (List{50, 30}));
}

/// A player who does all tasks each day reaches the last prize without buying experience.
TEST_F(Hall, allTasksTogetherFillThePass) {
  constexpr i64 festivalPass = 100145012;
  for (auto [badge, merges] : {std::pair<i64, i64>{badgeOf(13), 0}, {badgeOf(33), 1}, {festivalPass, 0}}) {
    beDay(8, merges);
    const Act act = *hall.findAct(badge);
    const i64 days = i64((act.end - act.begin) / Time::day);
    i64 steps = 0;
    for (auto& chain : act.table<PassTasks::Chain>("x_final_task")) steps += std::ssize(chain.list);
    const i64 daily = std::ssize(act.table<PassTasks::Daily>("x_daily_task"));
    EXPECT_GE(steps * act["step_exp"].number() + days * daily * act["daily_exp"].number(), PassTasks(act).pass.levels->back().req_exp);
  }
}

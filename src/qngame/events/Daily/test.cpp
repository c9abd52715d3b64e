#include "core/ui/reddot.h"
#include "later.h"
#include "localserver/goals.h"
#include "localserver/modules.h"
#include "playing.h"
#include "qngame/events/Daily/WeekGoals.h"
#include "qngame/shared/world/TransportUtil.h"
#include "seen.h"

namespace {
/// Tests begin on a Monday.
struct Weeks : Playing {
  static constexpr i64 siege = 32, runs = 10;  // goals
  static i64 chests() { return myself().owned(60050001); }
  static const WeekGoals::Goal& goalOf(const WeekGoals& now, i64 id) {
    return *std::ranges::find(now.goals, id, [](auto& goal) { return goal.first->id; });
  }
};
}  // namespace

TEST_F(Weeks, eachStageIsPaidOnceAndMakesRoomForTheNext) {
  login(Warrior, 300);
  countGoal(session(), ExperienceRuns, 6);
  step(0.6);
  EXPECT_TRUE(the<RedDotManager>().isRedById(weekGoalsBadge));
  TransportUtil::go(SYS_DAILY, 4);
  ASSERT_EQ(text("WeekGoalsView", "goals.0.progress"), "完成石墓烧猪副本 3/3次");
  const i64 before = chests();
  click("WeekGoalsView", "goals.0.btnGet");
  step(0.6);
  ASSERT_EQ(text("WeekGoalsView", "goals.0.progress"), "完成石墓烧猪副本 5/5次");
  for (int press = 0; press < 3; ++press) send<c2s::take_week_goal>(runs);
  send<c2s::take_week_goal>(3);   // there is no such goal
  send<c2s::take_week_chest>(1);  // 80 points aren't enough
  step(0.6);
  EXPECT_EQ(chests(), before + 3 + 5);
  EXPECT_EQ(WeekGoals(myself()).points, 80);
  EXPECT_FALSE(the<RedDotManager>().isRedById(weekGoalsBadge));
}
TEST_F(Weeks, untakenPrizesComeOnMondayAndAllBeginsAnew) {
  login(Warrior, 300);
  countGoal(session(), ExperienceRuns, 10);
  countGoal(session(), Sieges);
  const i64 before = chests();
  playOn(*this, 20270103'120000);  // Sunday of the same week, in the next year
  EXPECT_EQ(chests(), before);
  EXPECT_EQ(goalOf(WeekGoals(myself()), siege).claim, Claim::Ready);
  playOn(*this, 20270111'120000);                        // a Monday, after a week without the player
  const i64 ofGoals = 3 + 5 + 10 + 3 + 1, ofPoints = 5;  // the last one is for logins on two days; 215 points open the first chest
  EXPECT_EQ(chests(), before + ofGoals + ofPoints);
  const WeekGoals now(myself());
  EXPECT_EQ(now.points, 0);
  EXPECT_EQ(goalOf(now, runs).done, 0);
  EXPECT_EQ(goalOf(now, 1).done, 1) << "today's login counts for the new week";
}
/// Newcomers also see goals on which they can't work yet, below the others. A press on such a goal's button shows when its page opens.
TEST_F(Weeks, goalsWhoseWayIsClosedStandLast) {
  login(Warrior, 1);
  the<ViewManager>().open("WeekGoalsView");
  EXPECT_EQ(text("WeekGoalsView", "goals.1.title"), "累计充值天数（一）");
  EXPECT_EQ(text("WeekGoalsView", "goals.2.title"), "钻石BOSS（一）");
  click("WeekGoalsView", "goals.2.btnGet");
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"BOSS大厅50级开启"});
}
/// What players did before this feature came must not count.
TEST_F(Weeks, oldAccountsBeginWithNothing) {
  login(Warrior, 300);
  countGoal(session(), ExperienceRuns, 500);
  getServer().character.part<Modules>().player.erase(MODULE_TYPE_WEEK_GOALS);
  line().cut();
  step(6);  // until the player has entered the game again
  EXPECT_EQ(goalOf(WeekGoals(myself()), runs).done, 0);
  EXPECT_EQ(goalOf(WeekGoals(myself()), 1).done, 1) << "today's login counts";
}

/*
 * Runs the daily hunting tasks through client and local server together: which monsters count,
 * what is paid and when, and how the choice of field follows level and map. The fixture reports
 * kills straight to the server's handlers, presses the task in the HUD and moves the calendar; the
 * tests then compare the HUD text, the experience and the server's task.
 */
#include "core/data/time.h"
#include "localserver/additions.h"
#include "localserver/growth.h"
#include "localserver/world.h"
#include "playing.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/Experience.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/world/ExpTask/ExpTask.h"
#include "qngame/world/ExpTask/server.h"

namespace {
struct DemonSlayers : Playing {
  // No fight takes place: the kill handlers are called directly, in their order, and the step lets
  // the client receive the result.
  void kill(i64 monster, i64 times) {
    for (; times; --times)
      for (auto* step : OnKill::inOrder()) step->tell(session(), monster);
    step(0.3);
  }
  /// Kills monsters for the present task until its reward waits.
  void finishTask() {
    const auto task = expTaskOf(session());
    // A task's number ends in the map of its field, and the monster's number begins with it: field
    // 151 gives 1510001.
    const i64 field = task.id % 100000;
    kill(field * 10000 + 1, getTaskReqData(task.id).num - task.done);
  }
  bool isShown() { return widget("HudNewExpTask", "task").visible; }
  void touch() {
    click("HudNewExpTask", "task");
    step(0.6);
  }
  void beginNextDay() {
    getServer().calendar.ahead += Time::day;
    getServer().sendCalendar();
    step(1);
  }
  static i64 done() { return ExpTasks(myself()).done; }
};
/// All experience since the first level.
i64 experience() {
  const auto& me = the<MainPlayData>();
  i64 all = me.exp;
  // Adds the levels already passed, so a reward that raises the level still shows as a plain
  // difference.
  for (i64 level = 1; level < me.level; ++level) all += expToNextLevel(level);
  return all;
}
}  // namespace

TEST_F(DemonSlayers, arePaidOnceForEachOfTenTasksADay) {
  login(Warrior, 300);
  goToTown();
  EXPECT_EQ(text("HudNewExpTask", "goal"), "赤眼猿 0/50");
  constexpr i64 otherKind = 1560002;
  kill(otherKind, 1);
  EXPECT_EQ(text("HudNewExpTask", "goal"), "赤眼猿 0/50");
  for (i64 task = 1; task <= ExpTasks::perDay; ++task) {
    ASSERT_TRUE(isShown()) << task;
    finishTask();
    const i64 before = experience();
    // Worked out before the touch, because the payment can raise the level: at 300 it is
    // 27,000,000.
    const i64 reward = 900 * 100 * the<MainPlayData>().level;
    const i64 finished = expTaskOf(session()).id;
    touch();
    send<c2s::task_event>(finished);  // a second press that comes too late
    step(0.3);
    EXPECT_EQ(experience() - before, reward);
    EXPECT_EQ(done(), task);
  }
  EXPECT_FALSE(isShown());
  beginNextDay();
  EXPECT_TRUE(isShown());
}
TEST_F(DemonSlayers, getAtMidnightWhatTheyHaveNotTaken) {
  login(Warrior, 300);
  goToTown();
  finishTask();
  const i64 before = experience();
  beginNextDay();
  EXPECT_GT(experience(), before);
  // The last kill counted the task, so paying it after midnight adds nothing to the new day.
  EXPECT_EQ(done(), 0) << "yesterday's task counts for today";
  EXPECT_EQ(text("HudNewExpTask", "goal"), "赤眼猿 0/50");
}
TEST_F(DemonSlayers, keepTheirKillsInABetterField) {
  login(Warrior, 147);
  goToTown();
  constexpr i64 goldenHorn = 1510001;
  kill(goldenHorn, 3);
  EXPECT_EQ(text("HudNewExpTask", "goal"), "金角兽 3/50");
  ASSERT_TRUE(raiseLevels(session(), OfPlayer, 1));
  step(0.6);
  // choose() replaces the task's number but leaves its count of kills.
  EXPECT_EQ(text("HudNewExpTask", "goal"), "玄铁傀儡 3/50");
}
/// New players rise by a level a minute, and hunt on in their field.
TEST_F(DemonSlayers, keepTheirMonstersWhileTheyAreInTheirField) {
  login(Warrior, 147);
  const i64 task = expTaskOf(session()).id;
  ASSERT_EQ(the<MainPlayData>().mapId, task % 100000);
  ASSERT_TRUE(raiseLevels(session(), OfPlayer, 1));
  step(0.6);
  EXPECT_EQ(expTaskOf(session()).id, task);
  constexpr i64 dungeon = 401;
  World(session()).enterMap(dungeon);
  step(0.6);
  World(session()).leave();
  step(0.6);
  ASSERT_EQ(the<MainPlayData>().mapId, task % 100000);
  EXPECT_EQ(expTaskOf(session()).id, task) << "the dungeon has led the player back to the old field";
  // The town is neither the task's field nor an activity map, so choose() is free to take another
  // field.
  goToTown();
  step(0.6);
  EXPECT_NE(expTaskOf(session()).id, task) << "from the town, a better field can be reached as well";
}
TEST_F(DemonSlayers, beginAtLevel80) {
  login(Warrior, 79);
  goToTown();
  EXPECT_FALSE(isShown());
  ASSERT_TRUE(raiseLevels(session(), OfPlayer, 1));
  step(0.6);
  EXPECT_TRUE(isShown());
  closePopups();
  touch();
  step(3);
  EXPECT_EQ(the<MainPlayData>().mapId, expTaskOf(session()).id % 100000) << "a touch leads to the monsters";
}

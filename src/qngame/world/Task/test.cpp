/*
 * Plays tasks with the client and the local server together, and checks the tables that the tasks
 * come from. Typically, a test logs in with a chosen main task, then clicks in the HUD or changes
 * the session on the server, for example by countForTask(). Then step() must let time pass before
 * the result can be read from the taskController, as it changes only when the server's message
 * arrives.
 */
#include "closeall.h"
#include "localserver/belongings.h"
#include "localserver/growth.h"
#include "localserver/modules.h"
#include "localserver/population.h"
#include "localserver/tasks.h"
#include "localserver/turns.h"
#include "localserver/world.h"
#include "othertables.h"
#include "playing.h"
#include "qngame/dungeons/BossSystem/BossMaps.h"
#include "qngame/dungeons/YCTG/HeavenPass.h"
#include "qngame/growth/ChangeJob/ClassChange.h"
#include "qngame/growth/ForgingSystem/Enhancement.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/world/Task/taskController.h"
#include "seen.h"

struct Tasks : Playing {
  taskController& tasks = the<taskController>();
  /// Enters the game with this main task, or with the first one after it.
  void loginWith(i64 task, i64 job = Warrior, i64 level = 300) {
    // The account keeps the last task done, so the id before the wanted one is written: for
    // 100045, last=100044. This must be in place before login(), which enters the game with that
    // character.
    getServer().character = Character::read(::text("person\t{job=%s,level=%s}\nTasks\t{last=%s}\n", job, level, task - 1));
    login(job, level);
  }
};

namespace {
struct WayToMap {
  i64 id, mapid;
};
}  // namespace
/// If a main task couldn't be done, no player would get beyond it.
TEST_F(Tasks, canAllBeDone) {
  constexpr i64 arts = 110;  // the kind of goal that learning arts counts for
  const std::set<i64> counted{TASK_KILL, TASK_TALK, TASK_RECYCLE, TASK_GATHER, TASK_ENHANCE, TASK_REALM, TASK_BOUNTY,
                              TASK_TURN, TASK_BOSS, TASK_SKILL,   TASK_CLASS,  TASK_PASS,    arts};
  std::set<i64> reached;
  for (auto& way : table<WayToMap>("NpcTeleport").all()) reached.insert(way.mapid);
  for (auto& task : table<TaskData>().all()) {
    SCOPED_TRACE(::text("TaskData.tsv, %s %s", task.id, task.name));
    for (const Value& prize : task.award->list())
      EXPECT_TRUE(table<ItemTypeData>().find(prize["type"].number(0))) << "no item " << prize["type"].number(0);
    const bool isMain = task.type == 1;
    if (!isMain) continue;
    EXPECT_GT(task.award->list().size(), 0u);
    EXPECT_EQ(task.id / 100000, 1) << "the client knows main tasks by their first digit of six";
    const auto req = getTaskReqData(task.id);
    EXPECT_TRUE(counted.contains(req.type)) << "no countForTask() on the server counts " << req.type;
    EXPECT_GT(req.num, 0);
    const i64 map = getMapIdByBossId(req.id);
    if (req.type == TASK_GATHER) EXPECT_TRUE(getScene(map)) << "MapData.tsv has no " << map;
    if (req.type == TASK_KILL) {
      EXPECT_TRUE(getMonster(req.id) && getScene(map)) << "MonsterTypeData.tsv has no " << req.id << ", or MapData.tsv no " << map;
      // A map without rows in BossPosition passes. If it has some, one of them must be for this
      // monster.
      const auto places = table<BossPosition>().group(map);
      EXPECT_TRUE(places.empty() || std::ranges::count(places, req.id, &BossPosition::monsterId)) << req.id << " stands nowhere";
    }
    // From 101 on, a goal asks for the use of a system, so this also takes in arts, 110. Without a
    // link, OnClickTask() would ask for a journey to a goal instead.
    const bool isUseOfSystem = req.type >= TASK_ENHANCE;
    if (isUseOfSystem) EXPECT_TRUE(task.link) << "nothing leads to what it asks for";
    if (const auto npc = getNpc(task.subNpc)) EXPECT_TRUE(reached.contains(npc->map_id)) << "NpcTeleport.tsv has no way to " << npc->name;
  }
}

TEST_F(Tasks, eachMainTaskIsFollowedByTheNext) {
  login(Warrior, 1);
  const i64 first = tasks.getMainTaskId();
  ASSERT_TRUE(tasks.getTaskIsFinish(first));  // this task is only a talk
  const i64 coins = the<MainPlayData>().getPlayerMoneyByType(GoldCoin);
  click("HudMainTaskView", "task");
  step(0.1);
  EXPECT_EQ(tasks.getMainTaskId(), first) << "the task isn't done before the player has met the NPC";
  step(5);
  const i64 hunt = tasks.getMainTaskId();
  EXPECT_EQ(hunt, first + 1);
  EXPECT_GT(the<MainPlayData>().getPlayerMoneyByType(GoldCoin), coins);

  const auto req = getTaskReqData(hunt);
  // This would finish the task at once if the kind of monster weren't compared. Since it must not
  // count, the req.num - 1 kills of the right kind leave exactly one to go.
  countForTask(session(), req.type, req.id + 1, req.num);  // a monster of another kind
  countForTask(session(), req.type, req.id, req.num - 1);
  step(0.1);
  EXPECT_EQ(tasks.getTaskById(hunt)->done, req.num - 1);
  EXPECT_FALSE(tasks.getTaskIsFinish(hunt));
  const std::string shown = text("HudMainTaskView", "des");
  EXPECT_NE(shown.find(::text("(%s/%s)", req.num - 1, req.num)), std::string::npos);
  EXPECT_NE(shown.find(getTask(hunt)->des), std::string::npos);
  tasks.send_task_event(hunt);  // too early to hand the task in
  step(0.1);
  // The last kill finishes the task, but the player still has it: the event sent above came too
  // early and must not take effect later.
  countForTask(session(), req.type, req.id);
  step(0.1);
  EXPECT_EQ(tasks.getMainTaskId(), hunt);
  EXPECT_TRUE(tasks.getTaskIsFinish(hunt));
}
TEST_F(Tasks, gatheringHerbsKeepsThePlayerOnTheMeadow) {
  // Counts changes of the map. It is created only after the herb task has begun, so that earlier
  // journeys don't count.
  struct Journeys : Owner {
    Journeys() { listen<&Journeys::onMap>(); }
    void onMap(const Event::MapChange&) { ++made; }
    int made = 0;
  };
  constexpr i64 herbs = 100003;
  login(Mage, 1);
  // Goes through the tasks before the herbs: kills are credited directly on the server, and the
  // click does the rest. At two seconds a round, it gives up after 30 rounds, which the ASSERT
  // below then reports.
  for (double waited = 0; tasks.getMainTaskId() < herbs && waited < 60; waited += 2) {
    if (const auto req = getTaskReqData(tasks.getMainTaskId()); req.type == TASK_KILL) countForTask(session(), req.type, req.id, req.num);
    click("HudMainTaskView", "task");
    step(2);
  }
  ASSERT_EQ(tasks.getMainTaskId(), herbs);
  Journeys journeys;
  click("HudMainTaskView", "task");
  for (double waited = 0; !tasks.getTaskIsFinish(herbs) && waited < 60; waited += 0.5) step(0.5);
  EXPECT_TRUE(tasks.getTaskIsFinish(herbs));
  EXPECT_EQ(journeys.made, 0);
}
TEST_F(Tasks, aTurnTaskCountsTheTurnsThatACharacterBeganWith) {
  login(Taoist, 161);  // a character who begins at this level has some turns, and first needs one more
  const i64 task = tasks.getMainTaskId();
  const auto req = getTaskReqData(task);
  ASSERT_EQ(req.type, TASK_TURN);
  ASSERT_EQ(req.num, turnsOf(session(), OfPlayer) + 1);
  // Sets the total itself. If each call of countForTask() counted as one turn, a character who
  // began with 3 turns would stand at 1 of 4.
  setTurns(session(), OfPlayer, req.num);
  constexpr i64 anything = 0;
  countForTask(session(), TASK_TURN, anything);
  step(0.1);
  EXPECT_TRUE(tasks.getTaskIsFinish(task));
}

/// New main tasks were added after firstClassChange, before the one that had been the last. Accounts have kept the player's progress in two
/// forms: with `over`, as an earlier server wrote it, and with `last`, the last task that the player has done.
TEST_F(Tasks, continueAfterNewTasksWereAdded) {
  constexpr i64 beforeClassChange = 103305, firstClassChange = 103320, formerLast = 103330, beyondAll = 199999;
  constexpr i64 firstNewTask = firstClassChange + 1;
  constexpr i64 none = 0;
  // Players go on with the first task after the last one done: last=103320 gives 103321. Those who
  // had done all tasks or stood at 103330 must go back to 103321, as the new tasks come before
  // 103330. Those who stood at 103305 stay there, and last=199999 leaves no task, so the id is 0.
  const struct {
    const char* who;
    std::string kept;
    i64 nextTask;
  } players[] = {
      {"had done all earlier tasks", "{main={id=0,state=1,done=0},over=true,used={}}", firstNewTask},
      {"was at the former last task", ::text("{main={id=%s,state=1,done=0},over=false,used={}}", formerLast), firstNewTask},
      {"was at an earlier task", ::text("{main={id=%s,state=1,done=7},over=false,used={}}", beforeClassChange), beforeClassChange},
      {"has done the task before the new ones", ::text("{main={id=0,state=1,done=0},last=%s}", firstClassChange), firstNewTask},
      {"has done all tasks", ::text("{main={id=0,state=1,done=0},last=%s}", beyondAll), none},
  };
  for (auto& [who, kept, nextTask] : players) {
    restart();
    getServer().character = Character::read(::text("person\t{job=1,level=160}\nTasks\t%s\n", kept));
    login(Warrior, 160);
    EXPECT_EQ(the<taskController>().getMainTaskId(), nextTask) << "for a player who " << who;
  }
}
/// While a task asks for a boss, the boss is adapted to the player's strength. Afterwards it is only as strong as its own level says.
TEST_F(Tasks, aBossForATaskSuitsThePlayer) {
  constexpr i64 boss = 1210200, taskForBoss = 100045;
  // Starts afresh for each task, with the same look of the hero, so that the two results differ
  // only by the task.
  const auto toughnessDuring = [&](i64 task) {
    restart();
    loginWith(task);
    setHeroLook(session(), lookOf({Mage, Female}));  // for players without a hero, the boss would be easier
    return Population(session()).toughnessOf(*getMonster(boss));
  };
  EXPECT_GT(toughnessDuring(taskForBoss), toughnessDuring(taskForBoss + 1));
}
TEST_F(Tasks, anyBossOfThatNameAndLevelWillDo) {
  constexpr i64 hall = 100027;
  loginWith(hall);
  const i64 wanted = getTaskReqData(hall).id;
  constexpr i64 weakerNamesake = 1050200;  // stands in another place
  countForTask(session(), TASK_KILL, weakerNamesake);
  step(0.1);
  EXPECT_FALSE(tasks.getTaskIsFinish(hall));
  // Another id, but with the same name and level, which is what isAlike() compares. The weaker
  // namesake above shares only the name.
  const i64 namesake = wanted + 3;  // as strong as the wanted one
  countForTask(session(), TASK_KILL, namesake);
  step(0.1);
  EXPECT_TRUE(tasks.getTaskIsFinish(hall));
}
TEST_F(Tasks, aTaskForOrdinaryMonstersLeadsAwayFromBosses) {
  constexpr i64 taskForScorpions = 100029, bossLand = 104;
  loginWith(taskForScorpions, Taoist, 54);
  const i64 scorpion = getTaskReqData(taskForScorpions).id;
  const i64 landOfScorpions = getMapIdByBossId(scorpion);  // also finds the maps of ordinary monsters
  World(session()).enterMap(bossLand);
  step(1);
  click("HudMainTaskView", "task");
  step(12);  // seconds for the present blow and the journey
  EXPECT_EQ(the<MainPlayData>().mapId, landOfScorpions);
}
TEST_F(Tasks, anyPersonalBossWillDo) {
  constexpr i64 task = 100035;
  loginWith(task);
  ASSERT_EQ(getTaskReqData(task).type, TASK_BOSS);
  // The task isn't tied to one boss: the last map in the list is taken without a look at the
  // goal's id.
  World(session()).enterMap(getBossMapConfig(GRBOSS).back()->mapId);
  step(0.5);
  World(session()).beatFoes(deadly);
  step(0.5);
  EXPECT_TRUE(tasks.getTaskIsFinish(task));
}
TEST_F(Tasks, enhancingAllPiecesAtOnceCountsForEach) {
  constexpr i64 task = 100030;
  loginWith(task);
  ASSERT_EQ(getTaskReqData(task).type, TASK_ENHANCE);
  Belongings(session()).give(enhancementStone, 10000);
  constexpr i64 allPlaces = 0;
  send<c2s::addition_equip_level>(allPlaces);
  step(0.1);
  const i64 pieces = std::ssize(myself().package(PACKAGE_TYPE_EQUIP_NORMAL));
  // With a single piece, counting pieces and counting messages would both give 1. With ten pieces,
  // they would give 10 and 1.
  ASSERT_GT(pieces, 1);
  EXPECT_EQ(tasks.getTaskById(task)->done, pieces);
}
TEST_F(Tasks, repeatingALevelOfTheHeavenPassDoesNotCount) {
  constexpr i64 task = 103351;
  loginWith(task);
  ASSERT_EQ(getTaskReqData(task).type, TASK_PASS);
  constexpr i64 level = 11, anything = 0;
  setModule(session(), MODULE_TYPE_HEAVEN_PASS, HEAVEN_PASS_LEVELS, level);
  // Two wins, while the level passed stays at 11: adding 1 for each win would give 2, and adding
  // the level each time would give 22.
  for (int wins = 0; wins < 2; ++wins) countForTask(session(), TASK_PASS, anything);
  step(0.1);
  EXPECT_EQ(tasks.getTaskById(task)->done, level) << "the task counts the levels that the player has passed, not the wins";
}
TEST_F(Tasks, theNextTurnIsTheGoalAfterTheLastTask) {
  // loginWith() turns this into last=199999, which no main task can exceed, as their ids have six
  // digits and begin with 1.
  constexpr i64 beyondAll = 200000;
  loginWith(beyondAll);
  // Level 1 is too low for another turn, so the text speaks of the level it takes. At level 300
  // the turn is possible, and the click must open another window.
  for (auto [level, goal, view] : {std::tuple(1, "下一次转生需要等级", "GetStrongerView"), {300, "可以再次转生", "zhuanshengTip"}}) {
    setAttributes(session(), OfPlayer, {ROLEATTRIB_LEVEL}, {level});
    step(0.1);
    EXPECT_EQ(text("HudMainTaskView", "des").find(goal), 0u) << text("HudMainTaskView", "des");
    click("HudMainTaskView", "task");
    EXPECT_TRUE(isOpen(view)) << view;
    closeAll();
  }
}
/// A class change needs turns of reincarnation, and a chapter of the heaven pass needs a class change: earlier tasks must lead there.
TEST_F(Tasks, followTheOrderInWhichSystemsOpen) {
  constexpr i64 levelsPerTurn = 10000;  // in open_level
  // The latest number that a task of each kind has asked for, or 0 for a kind that hasn't come
  // yet. The checks below thus depend on the order of the rows.
  std::map<i64, i64> asked;
  for (auto& task : table<TaskData>().all()) {
    const bool isMain = task.type == 1;
    if (!isMain) continue;
    const auto req = getTaskReqData(task.id);
    // If earlier tasks have asked for two turns, they are worth 2 * 10000 = 20000, enough for a
    // class change whose open_level is at most 20000.
    if (req.type == TASK_CLASS) EXPECT_GE(asked[TASK_TURN] * levelsPerTurn, table<TurnPostData>().find(req.num)->open_level) << task.id;
    if (req.type == TASK_PASS) EXPECT_GE(asked[TASK_CLASS], table<HeavenPassData>().find(req.num)->req_level) << task.id;
    if (req.type == TASK_TURN || req.type == TASK_CLASS || req.type == TASK_PASS) {
      // An equal number isn't enough: turns and passed levels are counted as totals, so the player
      // would have reached such a goal before the task began.
      EXPECT_GT(req.num, asked[req.type]) << "a later task asks for no more than an earlier one";
      asked[req.type] = req.num;
    }
  }
}
TEST_F(Tasks, anEmptyLinkLeadsNowhereWithoutAWord) {
  constexpr i64 task = 700001;
  // Must come before the login. If the change fails, the test stops here, as the click would
  // follow the former link.
  ASSERT_TRUE(changeTable("ClientTask.tsv", "@use,3,65,2\tfalse", "\"\"\tfalse"));
  login(Warrior, 300);
  EXPECT_FALSE(tasks.OnClickTask(task));
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>());
}

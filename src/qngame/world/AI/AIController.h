#pragma once
#include "core/run/controller.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/world/Scene/messages.h"
#include "qngame/world/Scene/orders.h"
#include "qngame/world/Task/taskController.h"

// clang-format off
/// How far auto-battle has got with its present task.
enum TaskStata : int {
  TASK_STATA_NEW,     // auto-battle hasn't looked yet
  TASK_STATA_KEJIE,   // fetch the task from its NPC
  TASK_STATA_ING,     // go to the task's monsters
  TASK_STATA_MAP,     // wait
  TASK_STATA_KILL,    // fight the monsters, or gather
  TASK_STATA_FINISH,  // hand the task in
};
// clang-format on

/// Details of the current state; each new state begins with its own.
struct AIData {
  i64 targetId = 0;  // the enemy to fight first
  i64 task_id = 0;
  std::optional<AIStata> then;  // the state after this fight or this loot; without a value, what the map asks for
  TaskStata step = TASK_STATA_NEW;
  bool wasLed = false;  // whether the task has already led the player to its place
  double pickWait = 0;  // for how many more seconds the fight waits for a drop
  i64 pickTarget = 0;   // the id of that drop
};

/// Auto-battle: the player's character acts on its own. It is always in one state, and each frame runs a small step of that. A map can ask
/// for a state by its ai_type: this begins when the player comes to the map, or has nothing left to fight.
///
/// fight() picks up loot between two enemies, and findAnyEnemy() chooses the next one. On a hunt over the whole map, AllMapHunter chooses.
///
/// Any step may change the state or the map, so keep the ids of actors, never pointers to them.
class AIController : public BaseController {
 public:
  AIController();
  void reset() override;
  void gameStartCallback() override;

  void setAIState(AIStata next, const AIData& data = {});  // in the current state, only cancels a delayed start, and ignores the data
  AIStata getAIStata() const { return stata; }
  /// The character's long-term state: the hunt that goes on after the player's present order or, without one, the current state.
  AIStata getPlan() const { return aiData.then && isHunt(*aiData.then) ? *aiData.then : stata; }
  bool isNoAI() const { return stata == AI_STATA_NONE; }
  bool isKillTarget(i64 id) const { return stata == AI_STATA_KILLLTARGET && aiData.targetId == id; }
  // sets for how long the player has been idle; after 5 seconds, players below AutoRun_MainTask_Level are shown the main task
  void setAutoTaskTime(double seconds) { idleTime = seconds; }
  void forceDoTask();                    // makes a hunter turn to a task's monsters at once
  void stayHere() { staysHere = true; }  // lets the player wait for enemies here, until they go to another map
  void chooseField(i64 map);  // notes the player's own choice: auto-battle stays in this field even if it is far below their level

  void setQuickPickState() { isHavePick = true; }  // picks up all drops before the fight begins
  void setNeedPickState() { isNeedPick = true; }   // picks up drops before the next blow
  bool isPicking() const { return picking; }       // whether the player is walking to a drop

  /// Fights the current target or, without one, the nearest monster of the kind `monsterCfg`; 0: looks for no other target. Returns true if
  /// the player stands idle and there is nothing to do. With notModifyState, the main screen keeps what it shows about auto-battle.
  bool _killMonsterXinShou(double dt, bool notModifyState, i64 monsterCfg = 0) { return fight(dt, !notModifyState, monsterCfg); }

 private:
  void DelaySetAutoGJ(const Ask::DelaySetAutoGJ&);
  void leaveTask(const Ask::leaveTask&);
  void fightIn(double seconds);
  void onLead(const Event::PlayerLeads&) { setAIState(AI_STATA_NONE); }
  void onSetState(const Ask::setAIState& q) { setAIState(q.state, {.targetId = q.targetId, .task_id = q.task_id, .then = q.then}); }
  AIStata onGetState(const Ask::getAIState&) { return stata; }
  AIStata onGetHunt(const Ask::getHunt&) { return getHunt(); }
  AIStata getHunt() const;
  void onTimer(double dt);
  void idle(double dt);
  void remindOfMainTask(double dt);
  void goOnAsBefore();
  void rememberHunt();
  void goOnUnattended();
  void moveOnUnattended();
  void leaveWhereNobodyIsLeft(double dt);
  void measureWait(double dt, bool waits, bool isInTown);
  void pointOutMainTaskInTown(double dt, bool waits, bool isInTown);
  void measureTimeAlone(double dt);
  void showFight();
  bool huntAfterLongIdle(double dt);
  bool isNeedAutoChangeToMapAIType(double dt);
  static constexpr bool atEntry = true, afterFight = false;  // for dealTheAIChange()
  void dealTheAIChange(i64 mapId, bool isEntry);
  void onMap(const Event::MapChange& e);
  void onMonster(const Event::AddMonsterEntity& e);
  void onHurt(const Event::Hurt& e);

  // AIFight.cpp
  bool fight(double dt, bool updatesHud, std::optional<i64> only);
  void fightAnyEnemy(double dt) {
    constexpr bool updatesHud = true;
    constexpr auto anyEnemy = std::nullopt;
    fight(dt, updatesHud, anyEnemy);
  }
  bool waitForPick(double dt);
  bool openTreasure();
  bool digCorpse();
  i64 findAnyEnemy() const;
  i64 getAssailant() const;
  bool hasLostTarget() const;  // whether the player's target is gone, hidden, or no longer an enemy
  void leaveLostTarget(double dt);
  void _killTarget(double dt);
  bool _getDrop();
  void collectLoot(double dt);
  void reachedDrop(bool onSpot);
  void _caiji(i64 config);
  void onDropRemoved(const Event::DropRemoved& e);
  void onWalkEnded(const Event::MainWalkEnded&) {
    picking = false;
    taskToHandIn = 0;
  }

  // AITask.cpp
  void _autoTask(double dt);
  void approachTask();
  void leadToTask(i64 task);
  void leaveToPlayer(i64 task);
  bool doTask(double dt);
  void handIn();
  void walkToNpc(i64 npcId, i64 task);
  void onTasks(const Event::TaskChange&);

  AIStata stata = AI_STATA_NONE;
  AIData aiData;
  double idleTime = 0;         // for how many seconds the player has had nothing to do: see setAutoTaskTime()
  double standByTime = 0;      // for how many seconds the player has stood still, on maps where that starts a hunt
  double standing = 0;         // seconds without a step or a blow
  double alone = 0;            // for how many seconds the player has neither moved nor seen an enemy
  double waited = 0;           // for how many seconds nobody has been left to fight
  double waitedAtWindows = 0;  // for how many seconds nobody has been left to fight while the player was using windows
  bool staysHere = false;      // whether the player wants to wait for enemies on this map
  i64 chosenField = 0;         // the field below their level in which the player wants to hunt; 0: none
  i64 lastMap = 0;
  bool isInXinShouFB = false;  // whether the player is on a map for newcomers
  bool isHavePick = false;     // whether all drops are picked up before the fight begins
  bool isNeedPick = false;     // whether drops are picked up before the next blow
  bool picking = false;        // whether the player is walking to a drop
  struct {
    i64 id = 0;
    double struckAt = 0;
  } assailant;           // the last enemy who struck the player
  i64 aiMonsterId = 0;   // the kind of monster that the task asks for
  i64 taskToHandIn = 0;  // the task that the player is on the way to hand in
  double nextAsk = 0;    // game time until which auto-battle waits for the server's answer
  Timer delayedStart;    // starts auto-battle after a delay
  Timer frame;           // runs in each frame while the player is in the game
  Timer looks;           // regularly notes whether the player is hunting
};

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
  std::optional<AIStata> then;  // the next state, once that enemy has fallen; without a value, what the map asks for
  TaskStata step = TASK_STATA_NEW;
  bool hasAsked = false;  // whether the task has already led the player to its place
  double pick = 0;        // how many seconds the fight waits for a drop
  i64 pickTarget = 0;     // the id of that drop
};

/// Auto-battle: the player's character acts on its own. It is always in one state, and each frame runs a small step of that. A map can ask
/// for a state by its ai_type: this begins when the player comes to the map, or has nothing left to fight.
///
/// Any step may change the state or the map, so keep the ids of actors, never pointers to them.
class AIController : public BaseController {
 public:
  AIController();
  void reset() override;
  void gameStartCallback() override;

  void setAIState(AIStata state, const AIData& data = {});  // if this is the current state, changes nothing, not even the data
  AIStata getAIStata() const { return stata; }
  /// The character's long-term state. A hunt goes on after the player has interrupted it by an order.
  AIStata getPlan() const { return aiData.then && isHunt(*aiData.then) ? *aiData.then : stata; }
  bool isNoAI() const { return stata == AI_STATA_NONE; }
  bool isKillTarget(i64 id) const { return stata == AI_STATA_KILLLTARGET && aiData.targetId == id; }
  // sets for how long the player has been idle; at 5 seconds, the main task is pointed out
  void setAutoTaskTime(double seconds) { idleTime = seconds; }
  void forceDoTask();                    // makes a hunter turn to a task's monsters at once
  void stayHere() { staysHere = true; }  // lets the player wait for enemies here, until they go to another map
  void chooseField(i64 map);  // notes the player's own choice: auto-battle stays in this field even if it is far below their level

  void setQuickPickState() { isHavePick = true; }  // picks up all drops before the fight begins
  void setNeedPickState() { isNeedPick = true; }   // picks up drops before the next blow
  bool isPicking() const { return picking; }       // whether the player is walking to a drop

  /// Fights the current target or, without one, the nearest monster of that kind. Returns true if the player stands idle and there is
  /// nothing to do. With notModifyState, the main screen doesn't show that auto-battle is on.
  bool _killMonsterXinShou(double dt, bool notModifyState, i64 monsterCfg = 0) { return fight(dt, notModifyState, monsterCfg); }

 private:
  void DelaySetAutoGJ(const Ask::DelaySetAutoGJ&);
  void leaveTask(const Ask::leaveTask&);
  void fightIn(double seconds);
  void onLead(const Event::PlayerLeads&) { setAIState(AI_STATA_NONE); }
  void onWish(const Ask::setAIState& q) { setAIState(q.state, {.targetId = q.targetId, .task_id = q.task_id, .then = q.then}); }
  AIStata tellState(const Ask::getAIState&) { return stata; }
  AIStata tellHunt(const Ask::getHunt&);
  void onTimer(double dt);
  void idle(double dt);
  void goOnAsBefore();
  void rememberHunt();
  void goOnUnattended();
  void moveOnUnattended();
  void leaveWhereNobodyIsLeft(double dt);
  void lookForEnemies(double dt);
  void showFight();
  bool isNeedAutoChangeToMapAIType(double dt);
  void dealTheAIChange(i64 mapId, bool isEntry);
  void onMap(const Event::MapChange& e);
  void onMonster(const Event::AddMonsterEntity& e);
  void onHurt(const Event::Hurt& e);

  // AIFight.cpp
  bool fight(double dt, bool notModifyState, std::optional<i64> only);
  bool waitsForPick(double dt);
  bool openTreasure();
  bool digCorpse();
  i64 findTarget(std::optional<i64> only) const;
  i64 getAssailant() const;
  void _killTarget(double dt);
  bool _getDrop();
  void gather(double dt);
  void onDrop(bool onSpot);
  void _caiji(i64 config);
  void onDropRemoved(const Event::DropRemoved& e);
  void onWalkEnded(const Event::MainWalkEnded&) {
    picking = false;
    carried = 0;
  }

  // AITask.cpp
  void _autoTask(double dt);
  void lookForTask();
  void leaveToPlayer(i64 task);
  bool doTask(double dt);
  void handIn();
  void walkToNpc(i64 npcId, i64 task);
  void onTasks(const Event::TaskChange&);

  AIStata stata = AI_STATA_NONE;
  AIData aiData;
  double idleTime = 0, standByTime = 0;  // standByTime: how many seconds the player has stood still, on maps where that starts a hunt
  double standing = 0;                   // seconds without a step or a blow
  double alone = 0;                      // for how many seconds the player has neither moved nor seen an enemy
  double waited = 0;                     // for how many seconds nobody has been left to fight
  double lookedAway = 0;                 // for how many seconds nobody has been left to fight while the player was using windows
  bool staysHere = false;
  i64 chosenField = 0, lastMap = 0;
  bool isInXinShouFB = false;
  bool isHavePick = false, isNeedPick = false, picking = false;
  struct {
    i64 id = 0;
    double struckAt = 0;
  } assailant;          // the last enemy who struck the player
  i64 aiMonsterId = 0;  // the kind of monster that the task asks for
  i64 carried = 0;      // the task that the player is on the way to hand in
  double nextAsk = 0;   // game time until which auto-battle waits for the server's answer
  Timer later;          // starts auto-battle after a delay
  Timer frame;          // runs in each frame while the player is in the game
  Timer looks;          // regularly notes whether the player is hunting
};

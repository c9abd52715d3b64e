#pragma once
#include "core/run/controller.h"
#include "qngame/shared/common/Ask.h"
#include "qngame/shared/common/Events.h"
#include "qngame/world/Scene/messages.h"
#include "qngame/world/Scene/orders.h"
#include "qngame/world/Task/taskController.h"

// clang-format off
/// How far the player has got with the task that auto-battle works on.
enum TaskStata : int {
  TASK_STATA_NEW,     // not found out yet
  TASK_STATA_KEJIE,   // fetch it from the NPC that gives it
  TASK_STATA_ING,     // go where its monsters are
  TASK_STATA_MAP,     // wait
  TASK_STATA_KILL,    // fight them, or gather
  TASK_STATA_FINISH,  // hand it in
};
// clang-format on

/// What the current state works on; another state begins with its own.
struct AIData {
  i64 targetId = 0;  // whom to fight first
  i64 task_id = 0;
  std::optional<AIStata> then;  // what to do once that one has fallen; without it, what the map asks for
  TaskStata step = TASK_STATA_NEW;
  bool hasAsked = false;  // the task has already led the player to what it is about
  double pick = 0;        // seconds that the fight waits for a drop
  i64 pickTarget = 0;     // the id of that drop
};

/// Auto-battle: the player's character acts on its own. It is in one state at a time, and each frame does a little of what that asks for.
/// What a map asks for by its ai_type begins when the player comes there, or has nothing left to fight.
///
/// Any step may change the state or the map: ids are kept, never actors.
class AIController : public BaseController {
 public:
  AIController();
  void reset() override;
  void gameStartCallback() override;

  void setAIState(AIStata state, const AIData& data = {});  // changes nothing, not even the data, if it is the current state
  AIStata getAIStata() const { return stata; }
  /// What the character does in the long run: a hunt goes on after whatever a touch has sent it to.
  AIStata getPlan() const { return aiData.then && isHunt(*aiData.then) ? *aiData.then : stata; }
  bool isNoAI() const { return stata == AI_STATA_NONE; }
  bool isKillTarget(i64 id) const { return stata == AI_STATA_KILLLTARGET && aiData.targetId == id; }
  void setAutoTaskTime(double seconds) { idleTime = seconds; }  // counts as idle for that long; at 5 the main task is pointed to
  void forceDoTask();                                           // while hunting: turns to what a task asks for at once
  void stayHere() { staysHere = true; }                         // the player waits for enemies to come, until the next map
  void chooseField(i64 map);  // the player's own choice, where auto-battle stays even if it is far below their level

  void setQuickPickState() { isHavePick = true; }  // all drops first, then the fight
  void setNeedPickState() { isNeedPick = true; }   // picks up drops before the next blow
  bool isPicking() const { return picking; }       // on the way to a drop

  /// Fights the current target, or else the nearest monster of that kind. True when the player stands idle and there is nothing to do. With
  /// notModifyState the main screen doesn't show that auto-battle is on.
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
  double idleTime = 0, standByTime = 0;  // standByTime: seconds of standing still, where that starts a hunt
  double standing = 0;                   // seconds without a step or a blow
  double alone = 0;                      // seconds in which the player neither moved nor saw an enemy
  double waited = 0;                     // seconds where nobody is left to fight
  double lookedAway = 0;                 // the same, but spent at windows
  bool staysHere = false;
  i64 chosenField = 0, lastMap = 0;
  bool isInXinShouFB = false;
  bool isHavePick = false, isNeedPick = false, picking = false;
  struct {
    i64 id = 0;
    double struckAt = 0;
  } assailant;          // the last one who struck the player
  i64 aiMonsterId = 0;  // the kind of monster that the task asks for
  i64 carried = 0;      // the task that the player is on the way to hand in
  double nextAsk = 0;   // game time: the server has time to answer until then
  Timer later;          // until auto-battle begins
  Timer frame;          // in each frame, while somebody plays
  Timer looks;          // remembers whether the player hunts
};

#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/world/Arrival.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/shared/world/leaving.h"
#include "qngame/world/AI/AIController.h"
#include "qngame/world/AI/AIModel.h"
#include "qngame/world/Scene/MapUtil.h"
#include "qngame/world/Scene/SceneController.h"
#include "qngame/world/Scene/TargetController.h"

/// Runs the present step of the task. The main screen shows auto-battle only while the character fights for the task.
void AIController::_autoTask(double dt) {
  const auto task = getTask(aiData.task_id);
  if (!task) return setAIState(AI_STATA_NONE);
  if (aiData.step == TASK_STATA_NEW)
    aiData.step = the<taskController>().getTaskIsFinish(aiData.task_id) ? TASK_STATA_FINISH : TASK_STATA_ING;
  constexpr i64 noTask = 0;  // there is none to hand in yet
  switch (aiData.step) {
    case TASK_STATA_KEJIE: walkToNpc(task->pubNpc, noTask); break;
    case TASK_STATA_FINISH: handIn(); break;
    case TASK_STATA_ING: approachTask(); break;
    case TASK_STATA_KILL: {
      const bool goesOn = doTask(dt);
      if (!goesOn) return;  // the next step begins in the next frame; until then, the main screen stays as it is
      break;
    }
    case TASK_STATA_NEW:
    case TASK_STATA_MAP: break;
  }
  if (aiData.step != TASK_STATA_KILL) the<HudController>().setGuaJiStata(false);
}

static bool isIdle() {
  const auto* me = the<SceneController>().getMainPlayerSo();
  return me && me->getStatesConsts() == States::Idle;
}
/// The kind of monster or thing for the task, or a similar kind, that is in view; 0: none.
static i64 findPrey(const TaskReq& req) {
  const auto& scene = the<SceneController>();
  if (req.type == TASK_GATHER) return scene.getInteractiveByConfigId(req.id) ? req.id : 0;
  if (scene.getMonsterByConfigId(req.id)) return req.id;
  for (auto& actor : scene.getActors())
    if (actor->isMonster() && !actor->isDie() && isAlike(req.id, actor->getConfigID())) return actor->getConfigID();
  return 0;
}
/// Tries to lead the player to the task's monsters until these are in view, or the task is done. Then chooses the next step.
void AIController::approachTask() {
  const i64 task = aiData.task_id;
  const auto req = getTaskReqData(task);
  const double now = gameTime();
  aiMonsterId = req.id;
  if (!isIdle()) return;
  if (the<taskController>().getTaskIsFinish(task)) {
    aiData.step = TASK_STATA_FINISH;
    return;
  }
  if (findPrey(req)) {
    aiData.step = TASK_STATA_KILL;
    return;
  }
  if (_getDrop()) return;  // the loot of the last fight is picked up first
  if (now < nextAsk || isSettingOut()) return;
  constexpr double patience = 2;  // seconds until the next attempt
  nextAsk = now + patience;
  if (getTask(task)->link)
    leaveToPlayer(task);
  else
    leadToTask(task);
}
/// Leads the player to the task's monsters, in the same way as a touch on the main screen's task.
void AIController::leadToTask(i64 task) {
  const bool isFirstAttempt = !std::exchange(aiData.wasLed, true);
  // The server lets nobody leave a fight that has a price. A player who is still there after the first attempt has to fight on.
  const bool cannotLeave = !isFirstAttempt && isActivityMap(the<MainPlayData>().mapId);
  const auto& foes = the<TargetController>();
  if (cannotLeave && (foes.getNearestMonster() || foes.getNearestMirror())) return setAIState(AI_STATA_KILLLMONSTER);
  const bool isLed = the<taskController>().OnClickTask(task);
  if (isLed) aiData.step = TASK_STATA_KILL;  // doTask() fights there, or looks again if nobody is in view
}
/// For a task that only opens a window, where the player has to do the rest. Opens the window once; meanwhile the character fights monsters
/// close by, so that it isn't beaten.
void AIController::leaveToPlayer(i64 task) {
  setAIState(the<TargetController>().getNearestMonster() ? AI_STATA_KILLLMONSTER : AI_STATA_NONE);
  the<taskController>().OnClickTask(task);
}
/// Fights or gathers for the task, and picks up all loot. Returns false when the next step begins: the task's goal is reached, or nothing
/// for the task is in view.
bool AIController::doTask(double dt) {
  const auto req = getTaskReqData(aiData.task_id);
  bool hasLoot = false;
  if (isIdle()) {
    const i64 corpseToDig = the<AIModel>().getBoss();
    hasLoot = the<SceneController>().getActorSo(corpseToDig) || the<TargetController>().getNearestDrop(BattleConsts::SERACH_TARGET_PIXELS);
    const bool finished = the<taskController>().getTaskIsFinish(aiData.task_id);
    aiMonsterId = finished ? 0 : findPrey(req);
    if (!hasLoot && !aiMonsterId) {
      aiData.step = finished ? TASK_STATA_FINISH : TASK_STATA_ING;
      return false;
    }
  }
  if (req.type == TASK_GATHER && !hasLoot)
    _caiji(req.id);
  else
    fightAnyEnemy(dt);  // also picks up the loot
  return true;
}
/// Hands in a finished task, if that can be done for the player.
void AIController::handIn() {
  const i64 task = aiData.task_id;
  const i64 taskType = task / 100000;
  if (taskType == TASK_TYPE_JINGY) return;  // the player takes the reward of such tasks by hand
  if (taskType == TASK_TYPE_GX) {           // the server leads the player to the place of such tasks
    the<SceneController>().onTaskTeleport(task);
    return setAIState(AI_STATA_NONE);
  }
  if (const i64 npc = getTask(task)->subNpc) return walkToNpc(npc, task);
  // A task without an NPC is handed in on the spot, while the player picks up the loot.
  constexpr double lastBlows = 1.5;  // seconds to wait for the loot of monsters that the last blows have killed
  setAIState(AI_STATA_GET_DROP, {.pickWait = lastBlows});
  the<taskController>().send_task_event(task);
}
/// Ends auto-battle at once. After the present step or blow, the player walks to the NPC, and hands the task in there; with task 0, the
/// player speaks to the NPC instead.
void AIController::walkToNpc(i64 npcId, i64 task) {
  if (const auto npc = npcId ? getNpc(npcId) : Found<NpcData>())
    the<SceneController>().addMainCommandFunc([this, npcId, task, map = npc->map_id, cell = MapCell{npc->posx, npc->posy}] {
      auto& scene = the<SceneController>();
      if (!task) return scene.playerGotoNpc(map, npcId, MapUtil::getPixelByGrid(map, cell));
      scene.mainPlayerGoBeside(map, cell, [task](bool) { the<taskController>().send_task_event(task); });
      taskToHandIn = task;
    });
  setAIState(AI_STATA_NONE);
}
/// When a task has been handed in from a distance, or given up: ends the walk to its NPC, or picks up the loot of its monsters.
void AIController::onTasks(const Event::TaskChange&) {
  const auto isGone = [](i64 task) { return !the<taskController>().getTaskById(task); };
  if (taskToHandIn && isGone(taskToHandIn)) the<SceneController>().clearMove();
  const bool hasBegun = stata == AI_STATA_TASK && aiData.step != TASK_STATA_KEJIE;
  if (hasBegun && isGone(aiData.task_id)) setAIState(AI_STATA_GET_DROP);
}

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

void AIController::_autoTask(double dt) {
  const auto task = getTask(aiData.task_id);
  if (!task) return setAIState(AI_STATA_NONE);
  if (aiData.step == TASK_STATA_NEW)
    aiData.step = the<taskController>().getTaskIsFinish(aiData.task_id) ? TASK_STATA_FINISH : TASK_STATA_ING;
  switch (aiData.step) {
    case TASK_STATA_KEJIE: walkToNpc(task->pubNpc, 0); break;
    case TASK_STATA_FINISH: handIn(); break;
    case TASK_STATA_ING: lookForTask(); break;
    case TASK_STATA_KILL:
      if (!doTask(dt)) return;
      break;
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
/// Leads the player to the task's monsters, in the same way as a touch on the main screen's task.
void AIController::lookForTask() {
  const auto req = getTaskReqData(aiData.task_id);
  const double now = gameTime();
  aiMonsterId = req.id;
  if (!isIdle()) return;
  if (the<taskController>().getTaskIsFinish(aiData.task_id)) {
    aiData.step = TASK_STATA_FINISH;
  } else if (findPrey(req)) {
    aiData.step = TASK_STATA_KILL;
  } else if (!_getDrop() && nextAsk <= now && !isSettingOut()) {  // the loot of the last fight is picked up first
    nextAsk = now + 2;
    const i64 task = aiData.task_id;
    if (getTask(task)->link) { return leaveToPlayer(task); }
    const auto& foes = the<TargetController>();
    const bool isHeld = std::exchange(aiData.hasAsked, true) && isActivityMap(the<MainPlayData>().mapId);
    if (isHeld && (foes.getNearestMonster() || foes.getNearestMirror()))
      return setAIState(AI_STATA_KILLLMONSTER);  // a player who stood still would be beaten
    if (the<taskController>().OnClickTask(task) && aiData.task_id == task) { aiData.step = TASK_STATA_KILL; }
  }
}
/// Leaves a task that opens a window to the player. The window opens once; meanwhile the character fights monsters close by, so that it
/// isn't beaten.
void AIController::leaveToPlayer(i64 task) {
  setAIState(the<TargetController>().getNearestMonster() ? AI_STATA_KILLLMONSTER : AI_STATA_NONE);
  the<taskController>().OnClickTask(task);
}
/// Fights or gathers until the task's goal is reached and all loot is picked up. Returns false when the next step begins.
bool AIController::doTask(double dt) {
  const auto req = getTaskReqData(aiData.task_id);
  bool leftovers = false;
  if (isIdle()) {
    leftovers = the<SceneController>().getActorSo(the<AIModel>().getBoss()) ||
                the<TargetController>().getNearestDrop(BattleConsts::SERACH_TARGET_PIXELS);
    const bool finished = the<taskController>().getTaskIsFinish(aiData.task_id);
    aiMonsterId = finished ? 0 : findPrey(req);
    if (!leftovers && !aiMonsterId) {
      aiData.step = finished ? TASK_STATA_FINISH : TASK_STATA_ING;
      return false;
    }
  }
  if (req.type == TASK_GATHER && !leftovers)
    _caiji(req.id);
  else
    fight(dt, false, {});
  return true;
}
void AIController::handIn() {
  const i64 task = aiData.task_id;
  switch (task / 100000) {
    case TASK_TYPE_JINGY: return;  // the player takes the reward of such tasks by hand
    case TASK_TYPE_GX: the<SceneController>().onTaskTeleport(task); return setAIState(AI_STATA_NONE);
    default: break;
  }
  if (const i64 npc = getTask(task)->subNpc) return walkToNpc(npc, task);
  constexpr double lastBlows = 1.5;  // seconds for the loot of other monsters that the last blows have killed
  setAIState(AI_STATA_GET_DROP, {.pick = lastBlows});
  the<taskController>().send_task_event(task);  // a task without an NPC is handed in on the spot
}
/// Ends auto-battle after the present step or blow, walks to the NPC, and hands the task in there.
void AIController::walkToNpc(i64 npcId, i64 task) {
  if (const auto npc = npcId ? getNpc(npcId) : Found<NpcData>())
    the<SceneController>().addMainCommandFunc([this, npcId, task, map = npc->map_id, cell = MapCell{npc->posx, npc->posy}] {
      auto& scene = the<SceneController>();
      if (!task) return scene.playerGotoNpc(map, npcId, MapUtil::getPixelByGrid(map, cell));
      scene.mainPlayerGoBeside(map, cell, [task](bool) { the<taskController>().send_task_event(task); });
      carried = task;
    });
  setAIState(AI_STATA_NONE);
}
/// Picks up the loot of a task's monsters when the task was handed in from a distance, or given up.
void AIController::onTasks(const Event::TaskChange&) {
  if (carried && !the<taskController>().getTaskById(carried)) the<SceneController>().clearMove();
  if (stata == AI_STATA_TASK && aiData.step != TASK_STATA_KEJIE && !the<taskController>().getTaskById(aiData.task_id))
    setAIState(AI_STATA_GET_DROP);
}

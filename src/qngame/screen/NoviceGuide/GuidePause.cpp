#include "qngame/screen/NoviceGuide/GuidePause.h"

#include "core/data/gamedata.h"
#include "qngame/screen/NoviceGuide/messages.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/world/MainTown.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/world/AI/AIController.h"
#include "qngame/world/Scene/SceneController.h"

static const Controller<GuidePause> controller{117};

GuidePause::GuidePause() {
  using Me = GuidePause;
  listen<&Me::onMainTask, &Me::onTaskChange, &Me::onMap, &Me::onViewClosed>();
  replies<&Me::onTask, &Me::onStop>(this);
}
void GuidePause::reset() {
  guiding = false;
  cachedState.reset();
  resumesAfter = {};
  later.stop();
}

bool GuidePause::isInDanger() const { return the<MainPlayData>().mapId != mainTown && !the<SceneController>().getAllMonstersVo().empty(); }
/// Pauses auto-battle. Among monsters it continues to fight, so that they don't beat a player who reads. A hunt that sees no monster at the
/// moment continues, too: it would stand idle until the window closes. A player who walks somewhere without auto-battle isn't stopped.
void GuidePause::stopRoute(double stopTime) {
  auto& scene = the<SceneController>();
  auto& ai = the<AIController>();
  if (!std::exchange(guiding, true) || !cachedState) cachedState = ai.getPlan();
  if (*cachedState != AI_STATA_NONE && (isInDanger() || (isHunt(*cachedState) && the<MainPlayData>().mapId != mainTown))) {
    ai.setAIState(AI_STATA_KILLLMONSTER);
  } else if (!ai.isNoAI()) {
    scene.clearMove();
    if (auto* me = scene.getMainPlayerSo()) me->doIdle();
    ai.setAIState(AI_STATA_NONE);
  }
  ai.setAutoTaskTime(stopTime);
}

/// Hands in a new player's finished task and continues with what auto-battle did before. The next task waits for the player.
void GuidePause::startToDoTask() {
  auto before = std::exchange(cachedState, {});
  resumesAfter = {};
  auto& scene = the<SceneController>();
  auto& ai = the<AIController>();
  if (std::exchange(guiding, false) && !before && isHunt(ai.getPlan()))
    before = ai.getPlan();  // the hunt has gone on to another field since
  if (scene.canNotMove()) scene.clearMoveError();
  const i64 main = the<taskController>().getMainTaskId();
  const auto task = the<taskController>().getTaskById(main);
  const auto work = [&] {
    ai.setAIState(AI_STATA_NONE);  // otherwise auto-battle would continue with its task
    ai.setAIState(AI_STATA_TASK, {.task_id = main});
  };
  if (task && task->state == TASKSTATE_WANCHENG && the<MainPlayData>().level < AutoRun_MainTask_Level) {
    work();
    ai.setAutoTaskTime(5);
  }
  if (!before || *before == AI_STATA_NONE) return;
  if (*before == AI_STATA_TASK)
    work();
  else
    ai.setAIState(*before);
}
void GuidePause::startToDoTaskAfter(std::string_view view) {
  if (the<ViewManager>().getOpenedUI(view))
    resumesAfter = view;
  else
    startToDoTask();
}
/// On another map, there is nothing to continue. After a lost connection the player is back on the same map, with the window still open.
void GuidePause::onMap(const Event::MapChange& e) {
  if (std::exchange(map, e.mapId) != e.mapId) cachedState.reset();
}
void GuidePause::onViewClosed(const Event::UICloseEnd& e) {
  if (e.name == resumesAfter) startToDoTask();
}

/// Begins a new task at once, but not the task that a player has at the login.
void GuidePause::onMainTask(const Event::AddMainTask&) {
  if (the<GameData>().isInScene) goOn();
}
/// Leads the player out of the trial field when the task there is done: auto-battle would hunt on for ever.
void GuidePause::onTaskChange(const Event::TaskChange&) {
  const auto& tasks = the<taskController>();
  if (isXinShouMap(the<MainPlayData>().mapId) && tasks.getTaskIsFinish(tasks.getMainTaskId())) goOn();
}
/// Begins the next task once the loot of the last one has been picked up.
void GuidePause::goOn() {
  if (guiding) return;
  if (the<AIController>().getAIStata() == AI_STATA_GET_DROP)
    later = after(0.2, [this] { goOn(); });
  else
    startToDoTask();
}

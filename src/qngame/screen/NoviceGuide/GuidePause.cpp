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
/// Lets auto-battle wait. Among monsters it fights on instead, so that the player isn't beaten while reading; so does a hunt that sees no
/// monster just now, which would stand idle until the window closes. A player who walks somewhere without auto-battle isn't stopped.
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

/// Hands in a new player's finished task, and lets auto-battle go on with what it did before. The next task is the player's to begin.
void GuidePause::startToDoTask() {
  auto before = std::exchange(cachedState, {});
  resumesAfter = {};
  auto& scene = the<SceneController>();
  auto& ai = the<AIController>();
  if (std::exchange(guiding, false) && !before && isHunt(ai.getPlan()))
    before = ai.getPlan();  // the hunt has moved on to another field meanwhile
  if (scene.canNotMove()) scene.clearMoveError();
  const i64 main = the<taskController>().getMainTaskId();
  const auto task = the<taskController>().getTaskById(main);
  const auto work = [&] {
    ai.setAIState(AI_STATA_NONE);  // otherwise it would keep the task that it has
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
/// On another map there is nothing to go back to. A lost connection brings the player back to the same map, where the window is still open.
void GuidePause::onMap(const Event::MapChange& e) {
  if (std::exchange(map, e.mapId) != e.mapId) cachedState.reset();
}
void GuidePause::onViewClosed(const Event::UICloseEnd& e) {
  if (e.name == resumesAfter) startToDoTask();
}

/// A new task is begun at once, but not the one that a player finds at the login.
void GuidePause::onMainTask(const Event::AddMainTask&) {
  if (the<GameData>().isInScene) goOn();
}
/// In the trial field, auto-battle would hunt on for ever: once the task is done, the player is led on.
void GuidePause::onTaskChange(const Event::TaskChange&) {
  const auto& tasks = the<taskController>();
  if (isXinShouMap(the<MainPlayData>().mapId) && tasks.getTaskIsFinish(tasks.getMainTaskId())) goOn();
}
/// The next task waits until the spoils of the last one are gathered.
void GuidePause::goOn() {
  if (guiding) return;
  if (the<AIController>().getAIStata() == AI_STATA_GET_DROP)
    later = after(0.2, [this] { goOn(); });
  else
    startToDoTask();
}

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
  if (!guiding || !cachedState) cachedState = ai.getPlan();
  guiding = true;
  const bool isHunting = isHunt(*cachedState) && the<MainPlayData>().mapId != mainTown;
  const bool fightsOn = *cachedState != AI_STATA_NONE && (isInDanger() || isHunting);
  if (fightsOn) {
    ai.setAIState(AI_STATA_KILLLMONSTER);
  } else if (!ai.isNoAI()) {
    scene.clearMove();
    if (auto* me = scene.getMainPlayerSo()) me->doIdle();
    ai.setAIState(AI_STATA_NONE);
  }
  ai.setAutoTaskTime(stopTime);
}

/// Continues with what auto-battle did before the pause. If it did nothing, a new player's finished main task is handed in.
void GuidePause::startToDoTask() {
  auto plan = std::exchange(cachedState, {});
  const bool wasPaused = std::exchange(guiding, false);
  resumesAfter = {};
  auto& scene = the<SceneController>();
  auto& ai = the<AIController>();
  if (wasPaused && !plan && isHunt(ai.getPlan())) plan = ai.getPlan();  // the hunt has moved to another field during the pause
  if (scene.canNotMove()) scene.clearMoveError();
  const i64 main = the<taskController>().getMainTaskId();
  const auto task = the<taskController>().getTaskById(main);
  const auto doMainTask = [&] {
    ai.setAIState(AI_STATA_NONE);  // otherwise auto-battle would continue with its task
    ai.setAIState(AI_STATA_TASK, {.task_id = main});
  };
  const bool canHandIn = task && task->state == TASKSTATE_WANCHENG && the<MainPlayData>().level < AutoRun_MainTask_Level;
  if (canHandIn) {
    constexpr double longIdle = 5;  // seconds without anything to do, after which the main task is pointed out
    doMainTask();
    ai.setAutoTaskTime(longIdle);
  }
  if (!plan || *plan == AI_STATA_NONE) return;
  if (*plan == AI_STATA_TASK)
    doMainTask();
  else
    ai.setAIState(*plan);
}
void GuidePause::startToDoTaskAfter(std::string_view view) {
  if (the<ViewManager>().getOpenedUI(view))
    resumesAfter = view;
  else
    startToDoTask();
}
/// On another map, there is nothing to continue. After a lost connection the player comes back to the same map, where auto-battle must
/// still continue once the window closes.
void GuidePause::onMap(const Event::MapChange& e) {
  if (e.mapId != map) cachedState.reset();
  map = e.mapId;
}
void GuidePause::onViewClosed(const Event::UICloseEnd& e) {
  if (e.name == resumesAfter) startToDoTask();
}

/// A new task that is only a talk counts as finished, so it is done at once. The task that a player has at the login waits.
void GuidePause::onMainTask(const Event::AddMainTask&) {
  if (the<GameData>().isInScene) goOn();
}
/// Leads the player out of the trial field when the task there is done: auto-battle would hunt on for ever.
void GuidePause::onTaskChange(const Event::TaskChange&) {
  const auto& tasks = the<taskController>();
  if (isXinShouMap(the<MainPlayData>().mapId) && tasks.getTaskIsFinish(tasks.getMainTaskId())) goOn();
}
/// Hands in the main task if it is finished, once the loot has been picked up. Does nothing during a pause.
void GuidePause::goOn() {
  if (guiding) return;
  if (the<AIController>().getAIStata() == AI_STATA_GET_DROP)
    later = after(0.2, [this] { goOn(); });
  else
    startToDoTask();
}

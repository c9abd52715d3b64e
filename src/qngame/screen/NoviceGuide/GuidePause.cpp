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
  setPaused(false);
  cachedState.reset();
  resumesAfter = {};
  later.stop();
}

void GuidePause::setPaused(bool on) {
  if (std::exchange(isPaused, on) != on) dispatch(Event::GuideSpeaks{on});
}
bool GuidePause::isInDanger() const { return the<MainPlayData>().mapId != mainTown && !the<SceneController>().getAllMonstersVo().empty(); }
/// Whether auto-battle must fight while the player reads, instead of standing still.
bool GuidePause::mustFight() const {
  if (cachedState == AI_STATA_NONE) return false;
  if (isInDanger()) return true;                                         // the monsters would beat a character who stands still
  return isHunt(*cachedState) && the<MainPlayData>().mapId != mainTown;  // a hunt goes on even if it sees no monster at the moment
}
/// Pauses auto-battle while the player reads. Where the character must fight, auto-battle fights on instead. A player who walks somewhere
/// without auto-battle isn't stopped.
void GuidePause::stopRoute(double stopTime) {
  auto& scene = the<SceneController>();
  auto& ai = the<AIController>();
  if (!isPaused || !cachedState) cachedState = ai.getPlan();
  setPaused(true);
  if (mustFight()) {
    ai.setAIState(AI_STATA_KILLLMONSTER);
  } else if (!ai.isNoAI()) {
    scene.clearMove();
    if (auto* me = scene.getMainPlayerSo()) me->doIdle();
    ai.setAIState(AI_STATA_NONE);
  }
  ai.setAutoTaskTime(stopTime);  // the count of idle seconds starts here; at 5, the main task is pointed out
}

/// Ends the pause. Returns what auto-battle shall do now, if anything: what it did before the pause, or a hunt that the player has begun on
/// another map since.
std::optional<AIStata> GuidePause::endPause() {
  const bool wasPaused = isPaused;
  setPaused(false);
  const auto before = std::exchange(cachedState, {});
  resumesAfter = {};
  const bool hasChangedMap = wasPaused && !before;  // onMap() empties cachedState on another map
  if (!hasChangedMap) return before;
  const AIStata now = the<AIController>().getPlan();
  return isHunt(now) ? std::optional(now) : std::nullopt;
}
static void beginTask(i64 task) {
  the<AIController>().setAIState(AI_STATA_NONE);  // if auto-battle is busy with a task, it would otherwise continue with that one
  the<AIController>().setAIState(AI_STATA_TASK, {.task_id = task});
}
/// Ends the pause, if there is one. Auto-battle hands in a new player's main task if that is finished, unless it was busy before the pause:
/// then it continues what it did.
void GuidePause::startToDoTask() {
  const auto plan = endPause();
  if (the<SceneController>().canNotMove()) the<SceneController>().clearMoveError();
  const i64 mainTask = the<taskController>().getMainTaskId();
  const auto task = the<taskController>().getTaskById(mainTask);
  const bool canHandIn = task && task->state == TASKSTATE_WANCHENG && the<MainPlayData>().level < AutoRun_MainTask_Level;
  if (canHandIn) {
    constexpr double longIdle = 5;  // seconds without anything to do, after which the main task is pointed out
    beginTask(mainTask);
    the<AIController>().setAutoTaskTime(longIdle);
  }
  const bool wasBusy = plan && *plan != AI_STATA_NONE;
  if (!wasBusy) return;
  // This replaces the finished task, of which auto-battle hasn't taken a step yet.
  if (*plan == AI_STATA_TASK) return beginTask(mainTask);
  the<AIController>().setAIState(*plan);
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

/// A new task that is only a talk is finished from the start, so auto-battle hands it in at once.
void GuidePause::onMainTask(const Event::AddMainTask&) {
  const bool isLoggingIn = !the<GameData>().isInScene;  // the task that comes at the login isn't new
  if (!isLoggingIn) handInTaskAfterLoot();
}
/// Leads the player out of the trial field when the task there is done: auto-battle would hunt on for ever.
void GuidePause::onTaskChange(const Event::TaskChange&) {
  const auto& tasks = the<taskController>();
  if (isXinShouMap(the<MainPlayData>().mapId) && tasks.getTaskIsFinish(tasks.getMainTaskId())) handInTaskAfterLoot();
}
/// Unless there is a pause, lets auto-battle hand in the main task if that is finished, once the loot has been picked up.
void GuidePause::handInTaskAfterLoot() {
  if (isPaused) return;
  if (the<AIController>().getAIStata() == AI_STATA_GET_DROP)
    later = after(0.2, [this] { handInTaskAfterLoot(); });
  else
    startToDoTask();
}

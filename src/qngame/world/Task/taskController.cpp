/*
 * Holds the player's tasks as the server last sent them and answers questions about them. Each
 * message replaces the whole list, after which events tell the rest of the client; the getters
 * search the list anew at each call. A click hands a finished task in, or else follows the task's
 * link, or else asks for a journey to its goal.
 */
#include "qngame/world/Task/taskController.h"

#include "core/data/config.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/shared/world/WorldData.h"

static const Controller<taskController> controller{21};

bool isAlike(i64 monster, i64 other) {
  if (monster == other) return true;
  const auto one = table<MonsterTypeData>().find(monster);
  const auto two = table<MonsterTypeData>().find(other);
  return one && two && one->name == two->name && one->level == two->level;
}

taskController::taskController() {
  receive<&taskController::task_info>();
  replies<&taskController::checkWZZLTask>(this);
}
void taskController::task_info(const s2c::task_info& m) {
  // Read before the list is cleared, since the comparison below needs both ids. If no main task is
  // left, newMain is 0 and only TaskChange goes out.
  const i64 oldMain = getMainTaskId();
  tasks.clear();
  for (size_t i = 0; i < std::min({m.ids.size(), m.states.size(), m.done.size()}); ++i) tasks.push_back({m.ids[i], m.states[i], m.done[i]});
  const i64 newMain = getMainTaskId();
  if (newMain && newMain != oldMain) dispatch(Event::AddMainTask{newMain});
  dispatch(Event::TaskChange{});
}

Found<PlayerTask> taskController::getTaskById(i64 task) const {
  const auto known = std::ranges::find(tasks, task, &PlayerTask::id);
  return known == tasks.end() ? nullptr : &*known;
}
static bool isMainTask(const PlayerTask& task) {
  constexpr i64 mainTasks = 1;  // the first of the six digits of their ids
  return task.id / 100000 == mainTasks;
}
i64 taskController::getMainTaskId() const {
  const auto main = std::ranges::find_if(tasks, isMainTask);
  return main == tasks.end() ? 0 : main->id;
}
i64 taskController::getSideTaskId() const {
  // A task without a row in the task table is passed over: OnClickTask() could do nothing with it.
  const auto side = std::ranges::find_if(tasks, [](auto& task) { return !isMainTask(task) && getTask(task.id); });
  return side == tasks.end() ? 0 : side->id;
}
bool taskController::getTaskIsFinish(i64 task) const {
  const auto known = getTaskById(task);
  return known && known->state != TASKSTATE_ING;
}

bool taskController::OnClickTask(i64 task) {
  const auto row = getTask(task);
  if (!row) return false;
  if (getTaskIsFinish(task)) {
    send_task_event(task);
    return true;
  }
  if (row->link)
    return !row->link->empty() && TransportUtil::split_event_by_str(*row->link);  // an empty link leads nowhere, without a word
  return ask(Ask::onTaskTeleport{task});
}

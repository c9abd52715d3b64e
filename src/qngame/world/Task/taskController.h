#pragma once
#include "core/run/controller.h"
#include "qngame/shared/common/Ask.h"

enum TaskState : int { TASKSTATE_ING = 1, TASKSTATE_CANGET, TASKSTATE_WANCHENG };  // under way, its reward waits, its goal is reached
enum TaskWish : int {                                                              // what a task asks for, among others
  TASK_KILL = 1,
  TASK_TALK,
  TASK_RECYCLE = 8,
  TASK_GATHER = 11,
  // the use of a system
  TASK_ENHANCE = 101,
  TASK_REALM,
  TASK_BOUNTY,
  TASK_CHALLENGE,
  TASK_TURN,
  TASK_BOSS,  // a personal one
  TASK_SKILL,
  TASK_CLASS,
  TASK_PASS,
};
bool isAlike(i64 monster, i64 other);                 // of one name and level: a task for one of them counts any
constexpr i64 TASK_TYPE_JINGY = 5, TASK_TYPE_GX = 6;  // a task's id divided by 100000
struct PlayerTask {
  i64 id = 0, state = TASKSTATE_ING, done = 0;  // done: how much of what it asks for
};

namespace s2c {
struct task_info {  // all tasks that the player has
  List ids, states, done;
};
}  // namespace s2c
namespace c2s {
struct task_event {  // hands a task in, or goes on with it at its NPC
  i64 task;
};
}  // namespace c2s

namespace Event {
struct TaskChange {};  // the player has other tasks, or has got on with one
}  // namespace Event

/// The tasks that the player has taken on. What a task is stands in WorldData.h.
class taskController : public BaseController {
 public:
  taskController();
  void userInfoReset() override { tasks.clear(); }
  Found<PlayerTask> getTaskById(i64 task) const;
  i64 getMainTaskId() const;  // 0: none
  bool getTaskIsFinish(i64 task) const;
  void send_task_event(i64 task) { send<c2s::task_event>(task); }
  bool OnClickTask(i64 task);  // hands it in or leads to what it asks for; false: nothing leads there now

 private:
  void task_info(const s2c::task_info& m);
  void checkWZZLTask(const Ask::checkWZZLTask&) { dispatch(Event::TaskChange{}); }
  std::vector<PlayerTask> tasks;
};

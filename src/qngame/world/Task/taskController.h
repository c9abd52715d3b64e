#pragma once
#include "core/run/controller.h"
#include "qngame/shared/common/FeatureQuestions.h"

enum TaskState : int {
  TASKSTATE_ING = 1,   // under way
  TASKSTATE_CANGET,    // a demon-slaying task whose reward can be taken
  TASKSTATE_WANCHENG,  // its goal is reached
};
enum TaskWish : int {  // the kind of goal of a task; there are others, too
  TASK_KILL = 1,
  TASK_TALK,
  TASK_RECYCLE = 8,
  TASK_GATHER = 11,
  // goals that ask the player to use a system
  TASK_ENHANCE = 101,
  TASK_REALM,
  TASK_BOUNTY,
  TASK_CHALLENGE,
  TASK_TURN,
  TASK_BOSS,  // a personal boss
  TASK_SKILL,
  TASK_CLASS,
  TASK_PASS,
};
bool isAlike(i64 monster, i64 other);  // whether both have the same name and level: a task for one of them also counts the other
/// Kinds of tasks: what the id of a task gives if it is divided by 100000. TASK_TYPE_JINGY: demon-slaying tasks.
constexpr i64 TASK_TYPE_JINGY = 5, TASK_TYPE_GX = 6;
struct PlayerTask {
  i64 id = 0, state = TASKSTATE_ING, done = 0;  // done: how much of the goal the player has reached
  bool operator==(const PlayerTask&) const = default;
};

namespace s2c {
struct task_info {  // all tasks of the player
  List ids, states, done;
};
}  // namespace s2c
namespace c2s {
struct task_event {  // hands a task in; 1 is no task, but chooses what an NPC's dialog offers first
  i64 task;
};
}  // namespace c2s

namespace Event {
struct TaskChange {};  // the player has other tasks, or has made progress
}  // namespace Event

/// The player's current tasks. WorldData.h describes what a task is.
class taskController : public BaseController {
 public:
  taskController();
  void userInfoReset() override { tasks.clear(); }
  Found<PlayerTask> getTaskById(i64 task) const;
  i64 getMainTaskId() const;  // 0: none
  i64 getSideTaskId() const;  // the first task that isn't a main one; 0: none
  bool getTaskIsFinish(i64 task) const;
  void send_task_event(i64 task) { send<c2s::task_event>(task); }
  bool OnClickTask(i64 task);  // hands the task in or leads to its goal; false if nothing leads there now

 private:
  void task_info(const s2c::task_info& m);
  void checkWZZLTask(const Ask::checkWZZLTask&) { dispatch(Event::TaskChange{}); }
  std::vector<PlayerTask> tasks;
};

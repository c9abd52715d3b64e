#include "qngame/shared/character/FactsView.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/world/ExpTask/ExpTask.h"
#include "qngame/world/Task/taskController.h"

namespace {
/// The task that the main screen shows beside the main task: a demon-slaying one, or what another server has given.
struct ShownTask {
  ExpTasks today{myself()};
  PlayerTask now{};  // id 0: there is none to show
  bool operator==(const ShownTask&) const = default;
};
ShownTask shownTask() {
  const auto& tasks = the<taskController>();
  const auto own = tasks.getTaskById(tasks.getSideTaskId());
  constexpr i64 bloodForest = 103250;  // 血祭林: while this main task waits to be handed in, nothing else is to lead the player away
  const auto main = tasks.getTaskById(bloodForest);
  const bool isMainTaskDue = main && main->state == TASKSTATE_WANCHENG;
  return {.now = own && !isMainTaskDue ? *own : PlayerTask()};
}

/// Shows a task beside the main task. A touch leads to its goal, or takes the reward.
class HudNewExpTask : public FactsView<ShownTask> {
  struct {
    W task, name, goal;
  } ui = bound();

 public:
  HudNewExpTask() {
    listen<&HudNewExpTask::onTask>();
    ui.task->clicked = [this] {
      if (isExpTask(shown().now.id)) return goOnWithExpTask();
      the<taskController>().OnClickTask(shown().now.id);
    };
  }

 private:
  static bool isExpTask(i64 id) { return id == myself().numbers(MODULE_TYPE_EXP_TASK)[EXP_TASK_CURRENT]; }
  void onTask(const Event::TaskChange&) { refresh(false); }
  ShownTask workOut() const override { return shownTask(); }
  void show(const ShownTask& shown) override {
    const auto& [id, state, done] = shown.now;
    ui.task->setVisible(id != 0);
    if (!id) return;
    const bool isDone = state != TASKSTATE_ING;
    const auto req = getTaskReqData(id);
    const std::string ofDay = isExpTask(id) ? text(" %s/%s", shown.today.done + !isDone, ExpTasks::perDay) : "";
    ui.name->setText(text("%s%s", getTask(id)->name, ofDay));
    ui.goal->setText(isDone ? "<font color=#3ce50e>已完成，点击领取</font>" : text("%s %s/%s", req.des, done, req.num));
    ui.task->flash(isDone);
  }
};
const View<HudNewExpTask> view{{.order = UI_ORDER_MAIN, .style = Style::None, .onMain = true}};
}  // namespace

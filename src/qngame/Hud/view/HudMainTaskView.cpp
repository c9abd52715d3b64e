/*
 * Shows the player's main task with its progress and carries on with it when touched. TaskChange
 * redraws the text, while PointToMainTask just makes the entry flash until the next redraw or
 * touch.
 */
#include "core/ui/view.h"
#include "qngame/AI/messages.h"
#include "qngame/Hud/HudController.h"
#include "qngame/Task/taskController.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/world/WorldData.h"

namespace {
/// The main task; a touch goes on with it.
class HudMainTaskView : public BaseView {
  struct {
    W task, name, des;
  } ui = bound();

 public:
  HudMainTaskView() {
    listen<&HudMainTaskView::onTask, &HudMainTaskView::onIdle>();
    onClick<&HudMainTaskView::go>(ui.task);
  }
  void updateView() {
    const i64 id = the<taskController>().getMainTaskId();
    // Id 0 stands for no main task and gives an empty result, which hides the entry and ends the
    // update early.
    const auto task = id ? getTask(id) : Found<TaskData>();
    ui.task->setVisible(bool(task));
    ui.task->flash(false);
    if (!task) return;
    ui.name->setText(std::string(task->name));
    const auto req = getTaskReqData(id);
    const bool done = the<taskController>().getTaskIsFinish(id);
    const std::string what = req.des.empty() ? std::string(task->des) : std::string(req.des);
    // A finished task shows the reward line, one that needs more than 1 shows a count such as
    // (3/10), and the rest show the plain description.
    ui.des->setText(done          ? "<font color=#3ce50e>已完成，点击领取奖励</font>"
                    : req.num > 1 ? text("%s (%s/%s)", what, the<taskController>().getTaskById(id)->done, req.num)
                                  : what);
  }

 private:
  void onTask(const Event::TaskChange&) { updateView(); }
  void onIdle(const Event::PointToMainTask&) { ui.task->flash(true); }
  void go() {
    ui.task->flash(false);
    const i64 id = the<taskController>().getMainTaskId();
    const auto task = getTask(id);
    // Linked, finished or unknown tasks are left to taskController; the others are handed to the
    // AI.
    if (!task || task->link || the<taskController>().getTaskIsFinish(id)) {
      the<taskController>().OnClickTask(id);
    } else {
      // The state is set to none first, so the task state follows on none whatever was running
      // before.
      ask(Ask::setAIState{AI_STATA_NONE});
      ask(Ask::setAIState{.state = AI_STATA_TASK, .task_id = id});
    }
  }
};
const View<HudMainTaskView> view{{.order = UI_ORDER_MAIN, .style = Style::None, .onMain = true}};
}  // namespace

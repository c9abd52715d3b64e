#include "core/view.h"
#include "qngame/services/Ask.h"
#include "qngame/services/Events.h"
#include "qngame/services/HudController.h"
#include "qngame/services/TransportUtil.h"
#include "qngame/services/WorldData.h"

namespace {
/// The main task; a touch goes on with it.
class HudMainTaskView : public BaseView {
  struct {
    W task, name, des;
  } ui = bound();

 public:
  HudMainTaskView() {
    listen<&HudMainTaskView::onTask>();
    onClick<&HudMainTaskView::go>(ui.task);
  }
  void updateView() {
    const i64 id = ask(Ask::getMainTaskId{});
    const auto task = id ? getTask(id) : Found<TaskData>();
    ui.task->setVisible(bool(task));
    if (!task) return;
    ui.name->setText(std::string(task->name));
    const bool done = ask(Ask::getTaskState{id}) == TASKSTATE_WANCHENG;
    ui.des->setText(done ? "<font color=#3ce50e>已完成，点击领取奖励</font>" : std::string(task->des));
  }

 private:
  void onTask(const Event::AddMainTask&) { updateView(); }
  void go() {
    const i64 id = ask(Ask::getMainTaskId{});
    const auto task = getTask(id);
    if (ask(Ask::getTaskState{id}) == TASKSTATE_WANCHENG)
      ask(Ask::send_task_event{});
    else if (task && task->link)
      TransportUtil::split_event_by_str(*task->link);
    else
      ask(Ask::onTaskTeleport{id});
  }
};
const View<HudMainTaskView> view{{.order = UI_ORDER_MAIN, .style = Style::None, .onMain = true}};
}  // namespace

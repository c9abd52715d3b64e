#include "core/ui/view.h"
#include "qngame/dungeons/WZZL/WZZLController.h"
#include "qngame/growth/ZhuanSheng/Turn.h"
#include "qngame/screen/NoviceGuide/GuidePause.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/world/Scene/orders.h"
#include "qngame/world/Task/taskController.h"

namespace {
/// Shows the main task; a touch continues it. Below it stands the task of the lord road, if the player wants it there.
class HudMainTaskView : public BaseView {
  struct {
    W task, name, des, road;
  } ui = bound();

 public:
  HudMainTaskView() {
    listen<&HudMainTaskView::onTask, &HudMainTaskView::onIdle, &HudMainTaskView::onPlayer>();
    onClick<&HudMainTaskView::go>(ui.task);
    ui.road->clicked = [] { TransportUtil::split_event_by_str("@use,3,15,1"); };
  }
  void updateView() {
    showRoad();
    const i64 id = the<taskController>().getMainTaskId();
    const auto task = getTask(id);
    ui.task->flash(false);
    if (!task) return showNextTurn();
    ui.name->setText(std::string(task->name));
    const auto req = getTaskReqData(id);
    const bool done = the<taskController>().getTaskIsFinish(id);
    const Demand lack = lackFor(req);
    ui.task->flash(req.type == TASK_TURN && !done && lack.met());  // flashes when a player who has been hunting for a level has reached it
    std::string what(req.des.empty() ? task->des : req.des);
    if (!lack.met()) what += text("<br/>需要%s，点击查看%s", nameOf(lack), lack.isPower ? "变强之道" : "经验来源");
    const bool hasWork = req.type != TASK_TALK;  // before a talk, there is nothing to do
    if (done && hasWork)
      what = "<font color=#3ce50e>已完成，点击领取奖励</font>";
    else if (req.num > 1 && lack.met())
      what += text(" (%s/%s)", the<taskController>().getTaskById(id)->done, req.num);
    if (!req.des.empty() && lack.met() && !ui.road->visible) what += text("<br/><font color=#c8af97>%s</font>", task->des);
    ui.des->setText(what);
  }

 private:
  void onTask(const Event::TaskChange&) { updateView(); }
  void onPlayer(const Event::PlayerDataUpdate& e) {
    if (e.key == ROLEATTRIB_LEVEL || e.key == ROLEATTRIB_METEM_LEVEL || e.key == ROLEATTRIB_COMBAT_POWER) updateView();
  }
  static Step nextTurn() { return Turn({myself()}, Turn::kinds[0]).steps.front(); }
  static bool mayTurn() { return isDue(nextTurn()); }
  static std::string nameOf(const Demand& lack) { return (lack.isPower ? "战力 " : "等级 ") + lack.text(); }
  /// After the last task, the next turn is the goal.
  void showNextTurn() {
    ui.name->setText("主线任务已全部完成");
    ui.task->flash(mayTurn());
    ui.des->setText(nextTurn().top ? "前路仍长，点击查看变强之道"
                    : mayTurn()    ? "可以再次转生，点击前往"
                                   : text("下一次转生需要%s，点击查看变强之道", nameOf(hurdleOf(nextTurn()))));
  }
  /// What the player lacks for a turn of reincarnation, which asks for a level and for combat power.
  static Demand lackFor(const TaskReq& req) { return req.type == TASK_TURN ? hurdleOf(nextTurn()) : Demand(); }
  void showRoad() {
    const auto task = the<WZZLController>().getTaskLine();
    ui.road->setVisible(!task.empty());
    ui.road->setText(text("<font color=#f0cf7e>王者</font> %s", task));
  }
  static void growStronger() { TransportUtil::split_event_by_str("@use,3,34,3"); }
  void onIdle(const Event::PointToMainTask&) { ui.task->flash(true); }
  void go() {
    ui.task->flash(false);
    const i64 id = the<taskController>().getMainTaskId();
    if (!id && mayTurn()) {
      the<ViewManager>().openNow("zhuanshengTip");
      return;
    }
    if (!id) return growStronger();
    const auto task = getTask(id);
    const auto req = getTaskReqData(id);
    const bool done = the<taskController>().getTaskIsFinish(id), isLacking = !done && !lackFor(req).met();
    const bool isToBeMet = req.type == TASK_TALK && task && task->subNpc;  // the task is only a talk, but the player has to walk to the NPC
    if (task && !task->link && (!done || isToBeMet) && !isLacking) {
      dispatch(Event::PlayerLeads{});
      ask(Ask::setAIState{.state = AI_STATA_TASK, .task_id = id});
      return;
    }
    // The character fights on while the player reads the window that opens next. Otherwise monsters would beat the character.
    if (!done && the<GuidePause>().isInDanger()) ask(Ask::setAIState{AI_STATA_KILLLMONSTER});
    if (isLacking) {
      if (lackFor(req).isPower) {
        growStronger();
      } else {
        the<ViewManager>().openNow("zhuanshengTip");
      }
    } else {
      the<taskController>().OnClickTask(id);
    }
  }
};
const View<HudMainTaskView> view{{.order = UI_ORDER_MAIN, .style = Style::None, .onMain = true}};
}  // namespace

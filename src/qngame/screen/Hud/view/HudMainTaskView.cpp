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
    static constexpr std::string_view toLordRoad = "@use,3,15,1";
    ui.road->clicked = [] { TransportUtil::split_event_by_str(toLordRoad); };
  }
  void updateView() {
    showRoad();
    const i64 id = the<taskController>().getMainTaskId();
    const auto task = getTask(id);
    ui.task->flash(false);
    if (!task) return showNextTurn();
    ui.name->setText(std::string(task->name));
    const auto req = getTaskReqData(id);
    const bool isDone = the<taskController>().getTaskIsFinish(id);
    const Demand hurdle = hurdleFor(req);
    ui.task->flash(req.type == TASK_TURN && !isDone && hurdle.met());  // for a player who has been hunting for a level, and has reached it
    std::string what(req.des.empty() ? task->des : req.des);
    const bool hasReward = isDone && req.type != TASK_TALK;  // a talk counts as done before the player has gone there
    if (hasReward)
      what = "<font color=#3ce50e>已完成，点击领取奖励</font>";
    else if (!hurdle.met())
      what += text("<br/>需要%s，点击查看%s", nameOf(hurdle), hurdle.isPower ? "变强之道" : "经验来源");
    else if (req.num > 1)
      what += text(" (%s/%s)", the<taskController>().getTaskById(id)->done, req.num);
    const bool hasRoom = !ui.road->visible;
    if (!req.des.empty() && hurdle.met() && hasRoom) what += text("<br/><font color=#c8af97>%s</font>", task->des);
    ui.des->setText(what);
  }

 private:
  void onTask(const Event::TaskChange&) { updateView(); }
  void onPlayer(const Event::PlayerDataUpdate& e) {
    if (e.key == ROLEATTRIB_LEVEL || e.key == ROLEATTRIB_METEM_LEVEL || e.key == ROLEATTRIB_COMBAT_POWER) updateView();
  }
  static Step nextTurn() { return Turn({myself()}, Turn::kinds[0]).steps.front(); }
  static std::string nameOf(const Demand& hurdle) { return (hurdle.isPower ? "战力 " : "等级 ") + hurdle.text(); }
  /// After the last task, the next turn of reincarnation is the goal.
  void showNextTurn() {
    const Step turn = nextTurn();
    ui.name->setText("主线任务已全部完成");
    ui.task->flash(isDue(turn));
    if (turn.top)
      ui.des->setText("前路仍长，点击查看变强之道");
    else if (isDue(turn))
      ui.des->setText("可以再次转生，点击前往");
    else
      ui.des->setText(text("下一次转生需要%s，点击查看变强之道", nameOf(hurdleOf(turn))));
  }
  /// The level or combat power without which the player can't do the task yet. Only turns of reincarnation need any: for other tasks, the
  /// demand is empty, and so it is met.
  static Demand hurdleFor(const TaskReq& req) { return req.type == TASK_TURN ? hurdleOf(nextTurn()) : Demand(); }
  void showRoad() {
    const auto task = the<WZZLController>().getTaskLine();
    ui.road->setVisible(!task.empty());
    ui.road->setText(text("<font color=#f0cf7e>王者</font> %s", task));
  }
  static void openForecastOfTurn() { the<ViewManager>().openNow("zhuanshengTip"); }
  static void growStronger() { TransportUtil::split_event_by_str("@use,3,34,3"); }
  void onIdle(const Event::PointToMainTask&) { ui.task->flash(true); }
  void go() {
    ui.task->flash(false);
    const i64 id = the<taskController>().getMainTaskId();
    if (!id && isDue(nextTurn())) return openForecastOfTurn();
    if (!id) return growStronger();
    const auto task = getTask(id);
    const auto req = getTaskReqData(id);
    const bool isDone = the<taskController>().getTaskIsFinish(id), isLacking = !isDone && !hurdleFor(req).met();
    const bool needsWalk = req.type == TASK_TALK && task && task->subNpc;  // the task is only a talk, but the NPC is somewhere else
    const bool hasWork = !isLacking && (!isDone || needsWalk);
    if (hasWork && task && !task->link) {  // auto-battle does the task
      dispatch(Event::PlayerLeads{});
      ask(Ask::setAIState{.state = AI_STATA_TASK, .task_id = id});
      return;
    }
    // The character fights on while the player reads the window that opens next. Otherwise monsters would beat the character.
    if (!isDone && the<GuidePause>().isInDanger()) ask(Ask::setAIState{AI_STATA_KILLLMONSTER});
    if (!isLacking)
      the<taskController>().OnClickTask(id);
    else if (hurdleFor(req).isPower)
      growStronger();
    else
      openForecastOfTurn();
  }
};
const View<HudMainTaskView> view{{.order = UI_ORDER_MAIN, .style = Style::None, .onMain = true}};
}  // namespace

#include "core/ui/view.h"
#include "qngame/dungeons/WZZL/WZZLController.h"
#include "qngame/growth/ZhuanSheng/Turn.h"
#include "qngame/screen/NoviceGuide/GuidePause.h"
#include "qngame/screen/NoviceGuide/messages.h"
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
  bool isFolded = false;

 public:
  HudMainTaskView() {
    listen<&HudMainTaskView::onTask, &HudMainTaskView::onIdle, &HudMainTaskView::onPlayer, &HudMainTaskView::onGuide>();
    onClick<&HudMainTaskView::go>(ui.task);
    root().clicked = [this] { go(); };  // while the panel is folded, a touch below it would otherwise hit the ground and end the hunt
    ui.road->clicked = [] { TransportUtil::go(SYS_CHANGE_JOB, 1); };  // the page of the lord road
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
    const bool canMakeTurn = req.type == TASK_TURN && !isDone && hurdle.met();
    ui.task->flash(canMakeTurn);  // for a player who has been hunting for a level, and has reached it
    std::string words = whatToDo(id, *task, req, isDone, hurdle);
    const bool hasOwnGoal = !req.des.empty();  // otherwise whatToDo() has taken the task's description as the goal
    const bool hasRoom = the<WZZLController>().getTaskLine().empty();
    if (hasOwnGoal && hurdle.met() && hasRoom) words += text("<br/><font color=#c8af97>%s</font>", task->des);
    ui.des->setText(words);
  }

 private:
  static std::string whatToDo(i64 id, const TaskData& task, const TaskReq& req, bool isDone, const Demand& hurdle) {
    const bool hasReward = isDone && req.type != TASK_TALK;  // a talk counts as done before the player has gone there
    if (hasReward) return "<font color=#3ce50e>已完成，点击领取奖励</font>";
    const std::string goal(req.des.empty() ? task.des : req.des);
    if (!hurdle.met()) return text("%s<br/>需要%s，点击查看%s", goal, nameOf(hurdle), hurdle.isPower ? "变强之道" : "经验来源");
    if (req.num > 1) return text("%s (%s/%s)", goal, the<taskController>().getTaskById(id)->done, req.num);
    return goal;
  }
  void onTask(const Event::TaskChange&) { updateView(); }
  /// While a guide has something to say, only the task's name shows. A touch on it still leads on.
  void onGuide(const Event::GuideSpeaks& pause) {
    constexpr float folded = 36;
    isFolded = pause.on;
    ui.des->setVisible(!isFolded);
    ui.task->setSize(ui.task->width, isFolded ? folded : float(root().height));
    showRoad();
  }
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
    ui.road->setVisible(!task.empty() && !isFolded);
    ui.road->setText(text("<font color=#f0cf7e>王者</font> %s", task));
  }
  static void showWaysToNextTurn() { the<ViewManager>().openNow("zhuanshengTip"); }  // such as sources of experience
  static void growStronger() { TransportUtil::go(SYS_DAILY, 3); }
  void onIdle(const Event::PointToMainTask&) { ui.task->flash(true); }
  void go() {
    ui.task->flash(false);
    const i64 id = the<taskController>().getMainTaskId();
    const bool areAllTasksDone = !id;
    if (areAllTasksDone) return isDue(nextTurn()) ? showWaysToNextTurn() : growStronger();
    const auto task = getTask(id);
    const auto req = getTaskReqData(id);
    const bool isDone = the<taskController>().getTaskIsFinish(id);
    const Demand hurdle = hurdleFor(req);
    const bool isHeldUp = !isDone && !hurdle.met();
    if (isHeldUp) {
      fightOnIfInDanger();
      return hurdle.isPower ? growStronger() : showWaysToNextTurn();
    }
    if (isForAutoBattle(task, req, isDone)) {
      dispatch(Event::PlayerLeads{});
      ask(Ask::setAIState{.state = AI_STATA_TASK, .task_id = id});
      return;
    }
    if (!isDone) fightOnIfInDanger();
    the<taskController>().OnClickTask(id);
  }
  /// Lets the character fight while the player reads the window that opens next. Otherwise monsters would beat the character.
  static void fightOnIfInDanger() {
    if (the<GuidePause>().isInDanger()) ask(Ask::setAIState{AI_STATA_KILLLMONSTER});
  }
  /// Whether auto-battle does the rest of the task, since no jump command leads there.
  static bool isForAutoBattle(const Found<TaskData>& task, const TaskReq& req, bool isDone) {
    if (!task || task->link) return false;
    const bool isTalkElsewhere = req.type == TASK_TALK && task->subNpc;  // counts as done before the player has gone to the NPC
    return !isDone || isTalkElsewhere;
  }
};
const View<HudMainTaskView> view{{.order = UI_ORDER_MAIN, .style = Style::None, .onMain = true}};
}  // namespace

#include "core/ui/view.h"
#include "qngame/contests/Guild/Guild.h"
#include "qngame/screen/NoviceGuide/messages.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/world/Scene/SceneController.h"
#include "qngame/world/Scene/orders.h"
#include "qngame/world/Task/taskController.h"

/// Two popups for new players: one recommends guilds, the other leads on to their task after they have applied.
namespace {
constexpr i64 taskOfNewMembers = 101050;

class guide_recommend_guild : public BaseView {
  struct Line {
    W s_bp_name, inside, leader, size, btn_apply;
  };
  struct {
    RowList<Line, GuildOnOffer> s_item;
    W btnAllApply;
  } ui = bound();

 public:
  guide_recommend_guild() {
    onClick<&guide_recommend_guild::applyToAll>(ui.btnAllApply);
    ui.s_item.onDraw([this](Line& line, const GuildOnOffer& guild) {
      line.s_bp_name->setText(guild.name);
      line.inside->setVisible(guild.members);  // leader and size; without these, the name stands in the middle
      line.leader->setText(guild.leaderText());
      line.size->setText(guild.sizeText());
      const i64 own = ask(Ask::getUserGuildID{});
      line.btn_apply->setVisible(!own || own == guild.id);
      line.btn_apply->setEnabled(!own);
      line.btn_apply->setText(own ? "已加入" : "申请加入");
      line.btn_apply->clicked = [this, id = guild.id] { apply({id}); };
    });
  }
  void updateView() {
    constexpr size_t shown = 3;
    auto guilds = guildsOnOffer(myself());
    if (guilds.size() > shown) guilds.resize(shown);
    ui.s_item.show(std::move(guilds));
    ui.btnAllApply->setVisible(!ask(Ask::getUserGuildID{}));
  }

 private:
  void apply(const List& guilds) {
    for (i64 id : guilds) send<c2s::apply_guild>(id);
    close();
    const bool isMainTask = the<taskController>().getMainTaskId() == taskOfNewMembers;
    if (isMainTask && !guilds.empty()) the<ViewManager>().open("guild_cs_view");  // leads on to that task
  }
  void applyToAll() {
    List ids;
    for (auto& guild : ui.s_item.data()) ids.push_back(guild.id);
    apply(ids);
  }
};
const View<guide_recommend_guild> guilds{{.order = UI_ORDER_NEWS, .comes = Comes::InTurn, .allwayAlive = true}};

/// Continues a task, wherever the player is.
void jumpToTask(i64 id) {
  const auto task = getTask(id);
  if (!task) return;
  if (task->link) {
    const bool leadsAnywhere = !task->link->empty();
    if (leadsAnywhere) TransportUtil::split_event_by_str(*task->link);  // follows the link
    return;
  }
  // Without a link, most tasks lead to their place. Two kinds lead elsewhere.
  const auto own = the<taskController>().getTaskById(id);
  const i64 taskType = id / 100000;
  const bool mustRecycle = own && own->state != TASKSTATE_WANCHENG && getTaskReqData(id).type == TASK_RECYCLE;
  const bool hasElitePrize = own && own->state == TASKSTATE_CANGET && taskType == TASK_TYPE_JINGY;
  constexpr i64 recyclingPlace = 4, taskGiver = 16;
  if (mustRecycle) {
    the<SceneController>().onActivityTeleport(recyclingPlace);
  } else if (hasElitePrize) {
    TransportUtil::goToPlace(taskGiver);
  } else {
    the<SceneController>().onTaskTeleport(id);
    ask(Ask::setAIState{.state = AI_STATA_TASK, .task_id = id});  // auto-battle does the task there
  }
}
/// Opens when a player whose main task is taskOfNewMembers applies to a guild. It leads on to that task after ten seconds, or as soon as
/// the player closes it.
class guild_cs_view : public BaseView {
  struct {
    W lab_time, btn, closebtn;
  } ui = bound();
  i64 left = 10;
  Timer second = everySecondShown([this] { countDown(); });

 public:
  guild_cs_view() {
    onClick<&guild_cs_view::go>(ui.btn);
    onClick<&guild_cs_view::go>(ui.closebtn);  // closing the window only ends the wait
  }
  void updateView() { countDown(); }

 private:
  void countDown() {
    if (left < 0) return go();
    ui.lab_time->setText(text("<font align=center>%s秒后自动传送</font>", left));
    --left;
  }
  void go() {
    close();
    jumpToTask(taskOfNewMembers);
  }
};
const View<guild_cs_view> journey{{.order = UI_ORDER_NEWS, .comes = Comes::InTurn, .allwayAlive = true}};
}  // namespace

#include "qngame/screen/NoviceGuide/Moments.h"

#include "core/data/gamedata.h"
#include "core/ui/view.h"
#include "qngame/screen/NoviceGuide/messages.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/trade/Privileges/tequanController.h"
#include "qngame/world/Scene/SceneController.h"
#include "qngame/world/Task/taskController.h"

static const Controller<Moments> controller{125};

namespace {
struct TaskScripData {
  i64 id;
  std::string_view scrip;
};
struct TaskLastWordsData {
  i64 id;
  std::string_view msg;
};
}  // namespace

Moments::Moments() { listen<&Moments::onEntry, &Moments::onLogin, &Moments::onMainTask, &Moments::be_kill, &Moments::onModule>(); }
/// Runs after a lost connection, too. The client may have missed a new task, or the server may have missed that the trial of a task begins.
void Moments::onEntry(const Event::EnterGameEnd&) {
  const i64 task = the<taskController>().getMainTaskId();
  if (task == shownTask)
    beginTrial(task);
  else
    showTask(task);
}
/// Shows messages from other players when a task begins.
void Moments::onMainTask(const Event::AddMainTask& e) {
  const bool isLoggingIn = !the<GameData>().isInScene;
  if (isLoggingIn) return;  // the task has begun long ago, and the messages would congratulate the player on something long past
  showTask(e.taskid);
  // seconds until the messages come: before that, the new level from the last task is shown in the same place
  constexpr double timeToEnjoy = 2;
  if (const auto moment = table<XinshouMoment>().find(e.taskid); moment && moment->messages)
    writing = after(timeToEnjoy, [this, messages = moment->messages] { showNewTopMsg(messages); });
}
/// Whether the item that this task lends was lent before. That happens only once, so a later login doesn't announce it again.
static bool isTrialBegun(i64 task) {
  const auto moment = table<XinshouMoment>().find(task);
  return moment && moment->trial && the<MainPlayData>().getModuleData(MODULE_TYPE_TRIALS, moment->trial);
}
void Moments::beginTrial(i64 task) {
  const auto moment = table<XinshouMoment>().find(task);
  if (moment && moment->trial && !isTrialBegun(task)) send<c2s::begin_trial>(moment->trial);
}
void Moments::showTask(i64 task) {
  shownTask = task;
  const auto row = table<TaskScripData>().find(task);
  const bool hasLentItsItem = isTrialBegun(task);  // then the player has read the text, which announces this item
  if (row && !hasLentItsItem) showGuideTextTip(std::string(row->scrip));
  beginMoment(task);
}
/// Shows the last words of a monster that the player, their pet or a summon has killed.
void Moments::be_kill(const Event::Killed& e) {
  const auto killer = the<SceneController>().getActorVo(e.killer);
  const auto monster = the<SceneController>().getActorVo(e.role_id);
  if (!monster || !killer) return;
  const bool isOwnKill = killer->isMainPlayerType() || killer->isMainPetType() || killer->isMainSummon();
  if (!isOwnKill) return;
  if (const auto words = table<TaskLastWordsData>().find(monster->getConfigID())) showGuideTextTip(std::string(words->msg));
}
void Moments::showGuideTextTip(std::string text, std::optional<double> seconds, std::optional<float> y) {
  if (!text.empty()) open(Open::guide_text_tip{std::move(text), seconds.value_or(4), y});
}
void Moments::onCloseGuideTextTip() { the<ViewManager>().close("guide_text_tip"); }

void Moments::onMapOpenCallBack(i64 task) {
  const auto moment = table<XinshouMoment>().find(task);
  if (!moment || !moment->map_id) return;
  const bool hasBeenThere = the<MainPlayData>().getModuleData(MODULE_TYPE_KILL_NEW_SW_CL, moment->map_id) == 1;
  if (!hasBeenThere) showGuideMapOpen(task);
}
void Moments::showGuideMapOpen(i64 task) { open(Open::guide_map_open{task}); }
void Moments::showRedPacketView(i64 packet) {
  if (table<XinshouPacket>().find(packet)) open(Open::guide_redPacket_view{packet});
}
void Moments::showNewTopMsg(i64 messages) { open(Open::guide_top_message{messages}); }
/// Whether a view that comes with a task still leads to something that the player lacks.
static bool isOfUse(std::string_view view) {
  if (view == "guide_recommend_guild") return !ask(Ask::getUserGuildID{});
  if (view == "guide_equip_gift_tip") return !ask(Ask::IsgetSCAwardByType{1});  // the gifts of a first payment
  return !view.empty();
}
/// Offers the first red packet, which is a gift, that the player hasn't taken yet. Each task with a row in XinshouMoment offers it again,
/// and so does each login.
void Moments::offerPacket() {
  const i64 task = the<taskController>().getMainTaskId();  // 0 once all are done
  const auto& taken = the<MainPlayData>().getModuleData(MODULE_TYPE_DALAO_RED_PACKAGE);
  const auto isWaiting = [&](auto& moment) {
    return moment.packet && (!task || moment.task <= task) && taken[moment.packet] != RED_PACKET_TAKEN;
  };
  const auto& moments = table<XinshouMoment>().all();
  const auto next = std::ranges::find_if(moments, isWaiting);
  if (next != moments.end()) showRedPacketView(next->packet);
}
/// The next red packet comes once the player has taken one. Players who let it pass aren't shown all of them in a row.
void Moments::onModule(const Event::ModuleSingleChange& e) {
  if (e.type == MODULE_TYPE_DALAO_RED_PACKAGE && the<GameData>().isInScene) offerPacket();
}
void Moments::beginMoment(i64 task) {
  const auto moment = table<XinshouMoment>().find(task);
  if (!moment) return;
  onMapOpenCallBack(task);  // invites the player to the map that opens now
  offerPacket();
  beginTrial(task);
  if (isOfUse(moment->view)) the<ViewManager>().open(moment->view);
}

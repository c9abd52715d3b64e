#include "qngame/screen/NoviceGuide/NoviceController.h"

#include "core/data/gamedata.h"
#include "core/sdk/sdkutil.h"
#include "core/ui/reddot.h"
#include "qngame/contests/Arena/WZZFController.h"
#include "qngame/screen/HudTips/HudTipsController.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/character/GlobalController.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/shared/world/leaving.h"
#include "qngame/world/Scene/SceneController.h"
#include "qngame/world/Task/taskController.h"

static const Module<NoviceController> module{116};

NoviceController::NoviceController() {
  using Me = NoviceController;
  listen<&Me::onFirstEntry, &Me::onEntry, &Me::onModule, &Me::onMap, &Me::onPlayer, &Me::onMainTask, &Me::onViewClosed, &Me::be_kill,
         &Me::onDay, &Me::onActivity, &Me::onTaskChange, &Me::onFeast>();
  replies<&Me::onMark, &Me::onStart, &Me::onTask, &Me::onStop>(this);
  redDots<&Me::isSystemOpenRed, &Me::checkWanFaYuGao>(this);
}
void NoviceController::reset() {
  steps = {};
  activity = {}, feast = {};
  offered = guiding = firstChargeShown = false;
  cachedState.reset();
  resumesAfter = {};
}

bool NoviceController::hasGuide(i64 id) const {
  return SdkUtil::isShenHe() || the<MainPlayData>().getModuleData(MODULE_TYPE_GUIDE_TAG, id) != 0;
}
void NoviceController::markNovice(i64 id) {
  closeArrow();
  if (id && !hasGuide(id)) remember(MODULE_TYPE_GUIDE_TAG, {id}, {1});
}
void NoviceController::closeSelfNovice(i64 id) {
  if (id == steps.id) closeArrow();
}

void NoviceController::onFirstEntry(const Event::FirstEnterGameEnd&) { the<GlobalController>().queryModuleInfo(MODULE_TYPE_YSBK_POS); }
void NoviceController::onModule(const Event::ModuleInfoChange& e) {
  if (e.type == MODULE_TYPE_GUIDE_TAG) offerOpenings();
  if (e.type == MODULE_TYPE_SYSPUSHTAG) the<HudController>().checkOpen();
  if (e.type == MODULE_TYPE_YSBK_POS) checkWFYGShow();
}
void NoviceController::onEntry(const Event::EnterGameEnd&) {
  offerOpenings();
  tellForecasts();
  tellTask(the<taskController>().getMainTaskId());
}
void NoviceController::tellForecasts() {
  if (!the<GameData>().isInScene) return;
  checkWFYGShow();
  checkCanPushSys();
}
/// Once, as soon as the tags are here and there is a main screen to show them on.
void NoviceController::offerOpenings() {
  if (offered || !the<GameData>().isInScene || !the<MainPlayData>().hasModuleData(MODULE_TYPE_GUIDE_TAG)) return;
  offered = true;
  showForceNoticeView();
  checkSysWeakBuble();
  showSmallNoticeView();
}
/// Who has gone to an event needs no way there.
void NoviceController::onMap(const Event::MapChange& e) {
  cachedState.reset();
  if (isActivityMap(e.mapId)) the<ViewManager>().close("guide_force_active");
}
void NoviceController::onPlayer(const Event::PlayerDataUpdate& e) {
  if (!offered || (e.key != ROLEATTRIB_LEVEL && e.key != ROLEATTRIB_METEM_LEVEL)) return;
  showForceNoticeView();
  checkSysWeakBuble();
  showSmallNoticeView();
  constexpr i64 firstTurn = 80;
  const auto& me = the<MainPlayData>();
  if (me.level < firstTurn || me.metemLevel || hasGuide(NoviceConst::guide_zhuansheng)) return;
  markNovice(NoviceConst::guide_zhuansheng);
  the<ViewManager>().open("zhuanshengTip");
}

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
/// The task that a player comes back to waits for a touch.
void NoviceController::onMainTask(const Event::AddMainTask& e) {
  if (!the<GameData>().isInScene) return;
  if (!guiding) startToDoTask();
  tellTask(e.taskid);
}
/// In the trial field auto-battle hunts for its own sake; what the player was there for leads on.
void NoviceController::onTaskChange(const Event::TaskChange&) {
  const auto& tasks = the<taskController>();
  if (!guiding && isXinShouMap(the<MainPlayData>().mapId) && tasks.getTaskIsFinish(tasks.getMainTaskId())) startToDoTask();
}
void NoviceController::tellTask(i64 task) {
  if (const auto told = table<TaskScripData>().find(task)) showGuideTextTip(std::string(told->scrip));
  beginMoment(task);
}
void NoviceController::be_kill(const Event::Killed& e) {
  const auto killer = the<SceneController>().getActorVo(e.killer), monster = the<SceneController>().getActorVo(e.role_id);
  if (!monster || !killer || !(killer->isMainPlayerType() || killer->isMainPetType() || killer->isMainSummon())) return;
  if (const auto words = table<TaskLastWordsData>().find(monster->getConfigID())) showGuideTextTip(std::string(words->msg));
}
void NoviceController::showGuideTextTip(std::string text, std::optional<double> seconds, std::optional<float> y) {
  if (!text.empty()) open(Open::guide_text_tip{std::move(text), seconds.value_or(4), y});
}
void NoviceController::onCloseGuideTextTip() { the<ViewManager>().close("guide_text_tip"); }

/// Told once while it goes on, to whom it is for.
void NoviceController::onActivity(const Event::SYNC_ACTIVITY_STATUS& e) {
  for (auto& today : getActivityShowData(Activity_Type_Limit))
    if (today->liveness_id == e.type && check_level(today->level_limit) && TransportUtil::isWay(today->jump)) {
      if (e.status && !today->show_state) the<HudTipsController>().showRunTip(text("%s已经开启，各路勇士速来一战！", today->name));
      return showActiveNoticeView(&today, e.status);
    }
}
void NoviceController::showActiveNoticeView(const Activity* held, bool begun, bool canshow) {
  constexpr i64 abroad = 2000;  // on maps beyond it nothing is offered
  if (SdkUtil::isShenHe() || the<MainPlayData>().mapId > abroad) return;
  const bool heard = held && (*held)->id == activity.id && !activity.shown;
  if (!held || !begun || heard || WZZFController::isWZZFMap()) return the<ViewManager>().close("guide_force_active");
  if (canshow && (*held)->show_state) open(Open::guide_force_active{(*held)->id});
}

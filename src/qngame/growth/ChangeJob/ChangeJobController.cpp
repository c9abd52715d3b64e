#include "qngame/growth/ChangeJob/ChangeJobController.h"

#include "core/ui/reddot.h"
#include "core/ui/view.h"
#include "qngame/shared/character/GlobalController.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/tips/changeTipController.h"
#include "qngame/world/Skill/SkillConsts.h"
#include "qngame/world/Skill/SkillController.h"

static const Controller<ChangeJobController> controller{196};

static ClassChange changeOf(bool hero) { return ClassChange({myself(), hero}, ClassChange::kinds[hero]); }

ChangeJobController::ChangeJobController()
    : isChangeReady([] {
        const auto now = changeOf(OfPlayer);
        return now.canCommit() || now.steps.front().isReady();
      }),
      isComboReady([] { return ComboSkill({myself()}).steps.front().isReady(); }) {
  using C = ChangeJobController;
  receive<&C::on_tp_lv_up>();
  listen<&C::onFacts, &C::onSkill>();
  replies<&C::isTaskOpen>(this);
  redDots<&C::getTheZhuanZhiRedState, &C::getTheHeJiSkillRedState>(this);
}

void ChangeJobController::init() {
  // The hero's page lights its badge while the next stage can be reached. A reward that waits to be claimed lights the same badge.
  the<FactsController>().addBadge(ClassChange::kinds[OfHero].badge,
                                  [] { return the<MainHeroData>().exists() && changeOf(OfHero).reward.can; });
}

/// Whether the next stage is open and its trial still has to be won. If so, the button on the page of bosses leads to the trial.
bool ChangeJobController::isTaskOpen(const Ask::getSubTaskFinishedNum& q) {
  const auto now = changeOf(OfPlayer);
  const auto isOpen = [&](const ClassChange::Task& t) { return t.type == q.reqType && !t.committed && !t.isReached(); };
  return now.locked.empty() && q.level == now.stage + 1 && std::ranges::any_of(now.tasks, isOpen);
}

static void setAnnounced(const ClassChange::Task& task, bool announced) {
  the<GlobalController>().remember(MODULE_TYPE_CHANGE_JOB_TIPS, {task.noticeKey}, {announced});
}
/// Announces each newly reached task once: the player's in a passing tip, the hero's among the gains. Returns whether there was one.
static bool announceReached(const ClassChange& now, bool hero) {
  bool anyNew = false;
  for (auto& task : now.tasks) {
    if (!task.isReached() || the<MainPlayData>().getModuleData(MODULE_TYPE_CHANGE_JOB_TIPS, task.noticeKey)) continue;
    constexpr i64 burst = 79104;
    constexpr int rightOfMiddle = 300;
    if (!anyNew) the<TipController>().showEffectOverMap(burst, rightOfMiddle);  // only one burst, even for several tasks
    anyNew = true;
    setAnnounced(task, true);
    if (hero)
      the<TipController>().showReachingTips(task.words);
    else
      the<TipController>().showTip(text("<font color='#00ff00'>%s已完成</font>", task.words));
  }
  return anyNew;
}
/// Announces the newly reached tasks of both characters. When the player has reached the last task of a stage, a popup follows.
void ChangeJobController::checkHaveFinishTask() {
  if (!the<MainPlayData>().hasModuleData(MODULE_TYPE_CHANGE_JOB_TIPS)) return;  // the server hasn't sent yet which tasks were announced
  if (the<MainHeroData>().exists()) announceReached(changeOf(OfHero), OfHero);
  const auto ofPlayer = changeOf(OfPlayer);
  if (!ofPlayer.locked.empty()) return;  // the player can't begin the next stage yet
  const bool isAnyNew = announceReached(ofPlayer, OfPlayer);
  const bool areAllReached = std::ranges::all_of(ofPlayer.tasks, &ClassChange::Task::isReached);
  if (isAnyNew && areAllReached) the<ViewManager>().open("ChangeJobReachView");
}
void ChangeJobController::on_tp_lv_up(const s2c::on_tp_lv_up& m) {
  if (!the<ViewManager>().isOpened("ChangeJobSucView")) {
    constexpr i64 burst = 79417;
    open(Open::ChangeJobSucView{m.is_hero});
    the<TipController>().showEffect(burst, -110, 56);
  }
  constexpr i64 ofPlayer = 1, ofHero = 2;
  dispatch(Event::TIP_NOVIECE{TIP_TYPE_ZZ, m.is_hero ? ofHero : ofPlayer});  // shows the notice of success
  if (!m.is_hero) {
    the<ViewManager>().close("ChangeJobReachView");                         // the popup would lead to a task that is already done
    for (auto& task : changeOf(OfPlayer).tasks) setAnnounced(task, false);  // the next stage has tasks of its own
  }
  checkHaveFinishTask();
}

void ChangeJobController::raiseComboSkill(i64 level) {
  requestedLevel = level;
  send<c2s::up_hj_magic>();
}
void ChangeJobController::onSkill(const Event::SkillInfoChange& e) {
  const auto skill = the<SkillController>().getSkillInfo(e.magic_type);
  if (!requestedLevel || e.magic_type != getTheLegendSkillId() || !skill || skill->level < requestedLevel) return;
  the<changeTipController>().showTipView({.kind = ChangeTip::Skill, .skill_id = e.magic_type, .skill_lv = skill->level});
  requestedLevel = 0;
}

ChangeJobController::Title ChangeJobController::getTitleImgByType(i64 job, i64 level) {
  constexpr i64 lastPicture = 20;  // above this stage, an effect replaces the picture
  constexpr i64 lastOfJobs = 9;    // above this stage, all jobs share a picture: that of job 0
  if (level <= 0) return {};
  const auto row = level > lastPicture ? table<TurnPostData>().find(level) : Found<TurnPostData>();
  return {text("cj_job_%s_%s.png", level > lastOfJobs ? 0 : job, level), row ? row->look : 0};
}
std::string ChangeJobController::getViewTitleImgByType(i64 job, i64 level) {
  if (level <= 0) return "";
  const bool isShared = level >= 10 || level == 1;  // by all jobs: the picture is that of job 0
  return text("role_cj_job_%s_%s.png", isShared ? 0 : job, level);
}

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
    : change([] {
        const auto now = changeOf(OfPlayer);
        return now.canCommit() || now.steps.front().isReady();
      }),
      combo([] { return ComboSkill({myself()}, ComboSkill::kinds[0]).steps.front().isReady(); }) {
  using C = ChangeJobController;
  receive<&C::on_tp_lv_up>();
  listen<&C::onFacts, &C::onSkill>();
  replies<&C::isTaskOpen>(this);
  redDots<&C::getTheZhuanZhiRedState, &C::getTheHeJiSkillRedState>(this);
}

void ChangeJobController::init() {
  the<FactsController>().addBadge(ClassChange::kinds[OfHero].badge, [] {  // a reward to claim lights the badge, too
    return the<MainHeroData>().exists() && changeOf(OfHero).reward.refusal.empty();
  });
}

/// Whether the next stage is open and its trial still has to be won. If so, the button on the page of bosses leads to the trial.
bool ChangeJobController::isTaskOpen(const Ask::getSubTaskFinishedNum& q) {
  const auto now = changeOf(OfPlayer);
  const auto isOpen = [&](const ClassChange::Task& t) { return t.type == q.reqType && !t.committed && !t.isReached(); };
  return now.locked.empty() && q.level == now.stage + 1 && std::ranges::any_of(now.tasks, isOpen);
}

static void setAnnounced(const ClassChange::Task& task, bool announced) {
  the<GlobalController>().remember(MODULE_TYPE_CHANGE_JOB_TIPS, {task.notice}, {announced});
}
/// Announces newly reached tasks, once for each stage. Returns whether there was one.
static bool announceReached(const ClassChange& now) {
  bool anyNew = false;
  for (auto& task : now.tasks) {
    if (!task.isReached() || the<MainPlayData>().getModuleData(MODULE_TYPE_CHANGE_JOB_TIPS, task.notice)) continue;
    constexpr i64 burst = 79104;
    if (!anyNew) the<TipController>().showEffect(burst, 300, 0);
    anyNew = true;
    setAnnounced(task, true);
    the<TipController>().showReachingTips(task.words);
  }
  return anyNew;
}
void ChangeJobController::checkHaveFinishTask() {
  if (!the<MainPlayData>().hasModuleData(MODULE_TYPE_CHANGE_JOB_TIPS)) return;  // the server hasn't sent yet which tasks were announced
  if (the<MainHeroData>().exists()) announceReached(changeOf(OfHero));
  const auto now = changeOf(OfPlayer);
  if (now.locked.empty() && announceReached(now) && std::ranges::all_of(now.tasks, &ClassChange::Task::isReached))
    the<ViewManager>().open("ChangeJobReachView");
}
void ChangeJobController::on_tp_lv_up(const s2c::on_tp_lv_up& m) {
  if (!the<ViewManager>().isOpened("ChangeJobSucView")) {
    constexpr i64 burst = 79417;
    open(Open::ChangeJobSucView{m.is_hero});
    the<TipController>().showEffect(burst, -110, 56);
  }
  const i64 risen = m.is_hero ? 2 : 1;  // 1: the player
  dispatch(Event::TIP_NOVIECE{TIP_TYPE_ZZ, risen});
  if (!m.is_hero) {
    the<ViewManager>().close("ChangeJobReachView");  // the popup would lead to a task that is already done
    for (auto& task : changeOf(OfPlayer).tasks) setAnnounced(task, false);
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

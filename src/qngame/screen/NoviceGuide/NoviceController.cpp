#include "qngame/screen/NoviceGuide/NoviceController.h"

#include "core/sdk/sdkutil.h"
#include "qngame/screen/NoviceGuide/GuidePause.h"
#include "qngame/screen/NoviceGuide/Moments.h"
#include "qngame/screen/NoviceGuide/SystemNotices.h"
#include "qngame/shared/character/GlobalController.h"

static const Controller<NoviceController> controller{116};

NoviceController::NoviceController() { replies<&NoviceController::onMark, &NoviceController::onStart>(this); }

/// Whether the player has finished this guide.
bool NoviceController::hasGuide(i64 id) const {
  const bool isUnderReview = SdkUtil::isShenHe();  // by an app store: all guides count as finished then
  return isUnderReview || the<MainPlayData>().getModuleData(MODULE_TYPE_GUIDE_TAG, id) != 0;
}
/// Removes the finger, and remembers that the player has finished this guide.
void NoviceController::markNovice(i64 id) {
  closeArrow();
  if (id && !hasGuide(id)) the<GlobalController>().remember(MODULE_TYPE_GUIDE_TAG, {id}, {1});
}
/// Removes the finger if it belongs to this guide.
void NoviceController::closeSelfNovice(i64 id) {
  if (id == steps.id) closeArrow();
}

/// Begins a chain of steps, through which the finger leads the player. It replaces a chain that is still running.
void NoviceController::startDoEvent(i64 id) {
  const auto* chain = getGuideChain(id);
  if (!chain) return;
  steps.id = id;
  steps.chain = chain;
  steps.step = 0;
  steps.clicks = chain->time;  // how many touches the first step takes
  if (chain->stopAI) the<GuidePause>().stopRoute(*chain->stopAI);
  if (chain->beforeCreate) chain->beforeCreate();
  steps.baseView = chain->baseView;
  point(chain->steps.front().show);
}
void NoviceController::point(const ArrowTarget& target) { open(Open::guide_arrow_view{target}); }

void NoviceController::onGuideNodeClicked() {
  constexpr int patience = 5;  // seconds after the last touch until countDown() closes the view
  steps.countdown = patience;
  if (!steps.chain) return;  // after the last step, the finger may still be there

  const GuideStep& touched = steps.chain->steps[steps.step];
  if (touched.isAutoClose) steps.autoClose = every(1, [this] { countDown(); });
  if (touched.func) touched.func();
  if (touched.isHideFiger) the<ViewManager>().hide("guide_arrow_view");
  const bool hasFuncEndedChain = !steps.chain;
  if (hasFuncEndedChain) return;

  --steps.clicks;
  const bool takesMoreTouches = steps.clicks > 0;
  if (takesMoreTouches) return point(touched.show);
  ++steps.step;
  const auto& all = steps.chain->steps;
  if (steps.step == all.size()) return endChain();
  point(all[steps.step].show);
}
void NoviceController::countDown() {
  --steps.countdown;
  if (steps.countdown > 0) return;
  steps.autoClose.stop();
  the<ViewManager>().close(steps.baseView);
}

/// Shows a text about the system that is announced next, and what it is good for.
static void hintAtNextSystem() {
  if (const auto next = the<SystemNotices>().getForceNoticeSys()) the<Moments>().showGuideTextTip(std::string(next->guide_tips));
}
/// Ends the chain. The finger stays until the guide is done, or until the view that it points into closes.
void NoviceController::endChain() {
  steps.chain = nullptr;
  const bool isFinished = hasGuide(steps.id);
  if (!isFinished) hintAtNextSystem();  // a player who has finished the guide before has read the hint then
  the<SystemNotices>().showSmallNoticeView();
}
void NoviceController::closeArrow() {
  steps.id = 0;
  the<ViewManager>().close("guide_arrow_view");
}

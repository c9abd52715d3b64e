#include "qngame/screen/NoviceGuide/NoviceController.h"

#include "core/sdk/sdkutil.h"
#include "qngame/screen/NoviceGuide/GuidePause.h"
#include "qngame/screen/NoviceGuide/Moments.h"
#include "qngame/screen/NoviceGuide/SystemNotices.h"
#include "qngame/shared/character/GlobalController.h"

static const Controller<NoviceController> controller{116};

NoviceController::NoviceController() { replies<&NoviceController::onMark, &NoviceController::onStart>(this); }

bool NoviceController::hasGuide(i64 id) const {
  const bool isUnderReview = SdkUtil::isShenHe();  // by an app store: all guides count as finished then
  return isUnderReview || the<MainPlayData>().getModuleData(MODULE_TYPE_GUIDE_TAG, id) != 0;
}
void NoviceController::markNovice(i64 id) {
  closeArrow();
  if (id && !hasGuide(id)) the<GlobalController>().remember(MODULE_TYPE_GUIDE_TAG, {id}, {1});
}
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
  constexpr int patience = 5;
  steps.countdown = patience;
  if (!steps.chain) return;
  const auto& step = steps.chain->steps[steps.step];
  if (step.isAutoClose) steps.autoClose = every(1, [this] { countDown(); });
  if (step.func) step.func();
  if (step.isHideFiger) the<ViewManager>().hide("guide_arrow_view");
  if (!steps.chain) return;  // func has ended the chain
  --steps.clicks;
  if (steps.clicks > 0) return point(step.show);
  ++steps.step;
  if (steps.step == steps.chain->steps.size()) return endChain();
  point(steps.chain->steps[steps.step].show);
}
void NoviceController::countDown() {
  --steps.countdown;
  if (steps.countdown > 0) return;
  steps.autoClose.stop();
  the<ViewManager>().close(steps.baseView);
}

/// Ends the chain. The finger stays until the guide is done, or until the view that it points into closes.
void NoviceController::endChain() {
  steps.chain = nullptr;
  auto& notices = the<SystemNotices>();
  // While the guide isn't done, a text already speaks of the system that is announced next.
  if (const auto next = notices.getForceNoticeSys(); next && !hasGuide(steps.id))
    the<Moments>().showGuideTextTip(std::string(next->guide_tips));
  notices.showSmallNoticeView();
}
void NoviceController::closeArrow() {
  steps.id = 0;
  the<ViewManager>().close("guide_arrow_view");
}

#include "core/run/game.h"
#include "core/run/loader.h"
#include "core/ui/view.h"

namespace {
constexpr std::string_view tips[] = {
    "全身装备强化到+5后可以一键强化",
    "英雄会跟随你战斗，别忘了给他换上好装备",
    "背包满了？回收旧装备能换来元宝和强化石",
    "红点提示你哪里有奖励可以领取",
};

/// Covers the screen while the client works through a list of loading steps.
class LoadingView : public BaseView {
  struct {
    W tip, bar;
  } ui = bound();

 public:
  LoadingView() { listen<&LoadingView::onFrame>(); }
  void updateView() {
    const size_t anyTip = size_t(the<TimerManager>().getCurrentFrame()) % std::size(tips);  // as good as chance
    ui.tip->setText(std::string(tips[anyTip]));
    showProgress();
  }

 private:
  void showProgress() {
    const double done = the<Loader>().getProgress();
    ui.bar->setProgress(done, 1);
    ui.bar->setText(text("%s%%", i64(done * 100)));
  }
  void onFrame(const Event::Frame&) {
    showProgress();
    if (!the<Loader>().isLoading()) close();
  }
};
const View<LoadingView> view{{.order = UI_ORDER_LOADING, .isSilent = [] { return true; }}};

/// Opens the loading view, but only for loads that take more than a few frames.
struct LoadWatch : Owner {
  int frames = 0;  // for how many frames the client has been loading
  LoadWatch() { listen<&LoadWatch::onFrame>(); }
  void onFrame(const Event::Frame&) {
    constexpr int patience = 10;
    frames = the<Loader>().isLoading() ? frames + 1 : 0;
    if (frames == patience) the<ViewManager>().open("LoadingView");
  }
};
const Service<LoadWatch> watch{Life::Run, 80};
}  // namespace

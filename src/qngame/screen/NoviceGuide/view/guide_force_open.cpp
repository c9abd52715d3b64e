#include "core/ui/motion.h"
#include "core/ui/sample.h"
#include "qngame/screen/NoviceGuide/GuidePause.h"
#include "qngame/screen/NoviceGuide/NoviceController.h"
#include "qngame/screen/NoviceGuide/SystemNotices.h"
#include "qngame/screen/NoviceGuide/messages.h"
#include "qngame/shared/Hud/messages.h"
#include "qngame/shared/tips/view/quiet.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
/// Announces once that a system has opened. After a touch, or after 30 seconds, its icon flies to the system's button or the system's
/// window opens. Auto-battle pauses meanwhile.
class guide_force_open : public BaseView {
  struct {
    W imgbg, icon, name, des, btnClose;
  } ui = bound();
  Notice notice;
  int left = 30;
  Timer patience = everySecondShown([this] {
    --left;
    if (!left) finish();
  });

 public:
  guide_force_open() {
    onClick<&guide_force_open::finish>(ui.imgbg);
    onClick<&guide_force_open::onBeside>(ui.btnClose);
  }
  void updateView(const Open::guide_force_open& how) {
    notice = how.notice ? table<OpenSystemNotice>().find(how.notice) : the<SystemNotices>().getForceNoticeSys();
    if (!notice) return close();
    the<GuidePause>().stopRoute();
    ui.icon->setPictureName(std::string(notice->icon));
    ui.name->setPictureName(std::string(notice->name_pic));
    ui.name->setText(text("%s已开启", notice->name));
    ui.des->setPictureName(std::string(notice->des_pic));
    ui.des->setText(std::string(notice->guide_tips));
  }
  // The task panel folds while this popup is in sight.
  void onShow() override { dispatch(Event::GuideSpeaks{true}); }
  void onHide() override { dispatch(Event::GuideSpeaks{false}); }
  /// The × or Escape: the player has read the announcement, and doesn't want to go to the system now.
  void onBeside() override {
    if (notice) the<NoviceController>().markNovice(notice->jump_id);
    close();
    the<GuidePause>().startToDoTask();
  }

 private:
  void finish() {
    patience.stop();
    ui.imgbg->clicked = {};
    if (Widget* button = buttonToFlyTo()) return flyInto(root(), button->getWorldRect(), [this] { leave(); });
    leave();
  }
  Widget* buttonToFlyTo() const {
    const bool flies = notice && notice->guide == AFTER_POPUP_FLY && notice->hudId > 0;
    return flies ? ask(Ask::getBtnNodeById{notice->hudId}) : nullptr;
  }
  void leave() {
    const auto announced = notice;
    close();
    auto& pause = the<GuidePause>();
    if (!announced) return pause.startToDoTask();
    the<NoviceController>().markNovice(announced->jump_id);
    if (announced->guide != AFTER_POPUP_JUMP) return pause.startToDoTask();
    const std::string_view window = followLink(announced->jump_id);
    pause.startToDoTaskAfter(window);  // auto-battle goes on once the player closes this window
  }
  /// Returns the name of the window that the link has opened; empty if it has opened none.
  static std::string_view followLink(i64 link) {
    const auto before = the<ViewManager>().getTopViews();
    TransportUtil::jump(link);
    const auto& now = the<ViewManager>().getTopViews();
    const auto isNewWindow = [&](auto* view) {
      const bool isOfSystem = !view->getRow().sys_id.empty();  // unlike messages, questions and tips
      return !std::ranges::count(before, view) && isOfSystem;
    };
    const auto opened = std::ranges::find_if(now, isNewWindow);
    return opened == now.end() ? std::string_view() : (*opened)->getName();
  }
};
const View<guide_force_open> view{{.order = UI_ORDER_NEWS, .comes = Comes::InTurn, .allwayAlive = true, .isSilent = silent}};
const Sample sample{Open::guide_force_open{.notice = 1}};
}  // namespace

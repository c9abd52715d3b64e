/*
 * Fills a bubble from a single row of OpenSystemNotice and keeps that row until a touch, which
 * closes the bubble and then passes the row's jump_id first to the NoviceController and then to
 * the jump.
 */
#include "core/ui/sample.h"
#include "qngame/screen/NoviceGuide/NoviceController.h"
#include "qngame/screen/NoviceGuide/SystemNotices.h"
#include "qngame/screen/NoviceGuide/messages.h"
#include "qngame/screen/NoviceGuide/view/notch.h"
#include "qngame/shared/tips/view/quiet.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
/// Announces that a system has opened; a touch leads to it.
class guide_bubble_tip : public BaseView {
  struct {
    W bg, s_tip;
  } ui = bound();
  Notice notice;

 public:
  guide_bubble_tip() {
    onClick<&guide_bubble_tip::go>(ui.bg);
    makeRoomForNotch(*ui.bg);
  }
  void updateView(const Open::guide_bubble_tip& how) {
    // An id of 0 leaves the choice to SystemNotices. If no row is found, the text stays unset and
    // a touch only closes the bubble.
    notice = how.notice ? table<OpenSystemNotice>().find(how.notice) : the<SystemNotices>().getBubbleTipCfg();
    if (notice) ui.s_tip->setText(text("您的%s可以激活了", notice->name));
  }

 private:
  void go() {
    // Copied before close(), so that the steps after it don't rely on the members of a closed
    // view.
    const auto opened = notice;
    close();
    if (!opened) return;
    the<NoviceController>().markNovice(opened->jump_id);
    TransportUtil::jump(opened->jump_id);
  }
};
const View<guide_bubble_tip> view{{.order = UI_ORDER_MAIN + 1, .comes = Comes::Beside, .allwayAlive = true, .isSilent = silent}};
const Sample sample{Open::guide_bubble_tip{.notice = 2}};
}  // namespace

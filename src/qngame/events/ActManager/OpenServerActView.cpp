#include "core/data/gamedata.h"
#include "qngame/events/ActManager/ActWindow.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
/// The activity hall.
class OpenServerActView : public ActWindow {
  struct {
    W title;
  } ui = bound();

 public:
  OpenServerActView() {
    listen<&OpenServerActView::onDay>();
    showTitle();
  }

 private:
  void showTitle() {
    const auto& server = the<GameData>();
    const i64 merges = server.getServerMergetCnt();
    if (merges && server.getServerMergetDay() < 8)
      ui.title->setPictureName(merges == 2 ? "title/title_meger_2_server.png" : "title/title_meger_server.png");
    else if (server.getServerStartDayWithZone() >= 8)
      ui.title->setPictureName("title/title_activity.png");
  }
  bool holds(const Act& act) const override { return !act.festival; }
  void onDay(const Event::IsOtherDayChange&) {
    showTitle();
    if (!TransportUtil::is_open_sys(SYS_ACTIVITY)) close();
  }
};
const TabWindow window{{.name = "OpenServerActView", .layout = "BaseActView", .sys_id = {SYS_ACTIVITY}, .red_dot = 100350000},
                       Frame::Window,
                       "",
                       {},
                       madeOf<OpenServerActView>};
}  // namespace

/*
 * Shows the acts that belong to no festival, under a title picture that depends on the server's
 * age and merges. The title is chosen on construction and again at each change of day, when the
 * window also closes if its system is not open.
 */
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
  /// Until a new server is a week old, the title of the layout stays.
  void showTitle() {
    constexpr i64 firstWeek = 7;  // days
    const auto& server = the<GameData>();
    const i64 merges = server.getServerMergetCnt();
    // A recent merge outranks the server's age. On day 7 after a second merge its picture still
    // shows; from day 8 the age decides.
    if (merges && server.getServerMergetDay() <= firstWeek)
      ui.title->setPictureName(merges == 2 ? "title/title_meger_2_server.png" : "title/title_meger_server.png");
    else if (server.getServerStartDayWithZone() > firstWeek)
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

/*
 * Fills the act window with the pages of one festival, chosen when the window opens. As that
 * choice is never renewed, the window closes when festivals or the day change.
 */
#include "qngame/ActManager/ActWindow.h"
#include "qngame/Festival/FestivalController.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
/// The window of the first open festival, in that festival's dress.
class FestivalBaseView_1 : public ActWindow {
  struct {
    W title;
  } ui = bound();
  // 0 when no festival is open.
  const i64 festival = the<FestivalController>().get_act_type_by_index(1);

 public:
  FestivalBaseView_1() : ActWindow("s_left_list_view") {
    using Me = FestivalBaseView_1;
    listen<&Me::onFestivals, &Me::onDay>();
    ui.title->setPictureName(std::string(getFestivalTable(festival)["title"][1].text("")));
  }

 private:
  // The first test keeps a window without a festival empty.
  bool holds(const Act& act) const override { return festival && act.festival == festival; }
  void onFestivals(const Event::FestivalInfoUpdate&) { close(); }
  void onDay(const Event::IsOtherDayChange&) { close(); }
};
// The badge is the base number to which FestivalPages.cpp adds page types.
const TabWindow window{{.name = "FestivalBaseView_1", .layout = "FestivalBaseView", .sys_id = {SYS_FESTIVAL_1}, .red_dot = 100145000},
                       Frame::Window,
                       "",
                       {},
                       madeOf<FestivalBaseView_1>};
}  // namespace

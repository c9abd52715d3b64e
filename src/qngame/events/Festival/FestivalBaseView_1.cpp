#include "qngame/events/ActManager/ActWindow.h"
#include "qngame/events/Festival/FestivalController.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
/// The window of the first open festival, with that festival's own pictures.
class FestivalBaseView_1 : public ActWindow {
  using Contents = std::vector<std::array<i64, 3>>;  // festival, type and stage of each open part
  struct {
    W main_bg_bottom, main_bg_top, title, title_bar, closeBtn, leftBG, girl, page;
  } ui = bound();
  const i64 festival = the<FestivalController>().get_act_type_by_index(1);
  const Value& conf = getFestivalTable(festival);
  const Contents contents = getContents();
  /// Closes the window if other parts are open than before. It waits a moment, since after a lost connection the server sends the festivals
  /// again, one after the other, and in the end nothing may have changed.
  Debounce closeIfChanged{this, 0.5, [this] {
                            if (getContents() != contents) close();
                          }};

 public:
  FestivalBaseView_1() : ActWindow("s_left_list_view") {
    using Me = FestivalBaseView_1;
    listen<&Me::onFestivals, &Me::onDay>();
    dress(ui.main_bg_bottom, "bg");
    dress(ui.main_bg_top, "main_bg_top");
    dress(ui.title, "title");
    if (const auto name = conf["name"].text(""); !name.empty()) ui.title->setText(std::string(name));
    dress(ui.title_bar, "title_bar");
    dress(ui.closeBtn, "btn_close");
    dress(ui.leftBG, "tab_bg");
    dress(ui.girl, "girl");
    ui.leftBG->setVisible(!conf["hide_tab"].truth());
    move(ui.page, float(conf["content_x"].number(0)), float(conf["content_y"].number(0)));
  }

 private:
  static void move(W widget, float x, float y) { widget->setPosition(widget->x + x, widget->y + y); }
  /// Gives a widget the picture, size and offset from the festival's table for this part of the window. Values that the table lacks stay as
  /// in the layout.
  void dress(W widget, std::string_view part) {
    const Value& art = conf[part];
    const Value& size = art[2];
    const Value& off = art[3];
    if (const auto picture = art[1].text(""); !picture.empty()) widget->setPictureName(std::string(picture));
    if (size[1] && size[2]) widget->setSize(float(size[1].number()), float(size[2].number()));
    move(widget, float(off[1].number(0)), float(off[2].number(0)));
  }
  bool holds(const Act& act) const override { return festival && act.festival == festival; }
  bool hidesOnlyTab() const override { return false; }  // the window's picture has a place for tabs
  static Contents getContents() {
    Contents all;
    for (auto& part : getFestivalParts(myself()))
      if (part.open) all.push_back({part.festival, part.type, part.sentStage});
    return all;
  }
  void onFestivals(const Event::FestivalInfoUpdate&) { closeIfChanged(); }
  void onDay(const Event::IsOtherDayChange&) { close(); }
};
const TabWindow window{{.name = "FestivalBaseView_1", .layout = "FestivalBaseView", .sys_id = {SYS_FESTIVAL_1}, .red_dot = 100145000},
                       Frame::Window,
                       "",
                       {},
                       madeOf<FestivalBaseView_1>};
}  // namespace

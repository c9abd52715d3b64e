#include "platform/draw/pictures.h"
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
    fitCloseButton();
    dress(ui.leftBG, "tab_bg");
    resize(*ui.leftBG, conf["tab_bg"][2]);
    dressTabs();
    dress(ui.girl, "girl");
    ui.leftBG->setVisible(!conf["hide_tab"].truth());
    move(ui.page, float(conf["content_x"].number(0)), float(conf["content_y"].number(0)));
  }

 private:
  static void move(W widget, float x, float y) { widget->setPosition(widget->x + x, widget->y + y); }
  /// Gives a widget the picture and offset from the festival's table for this part of the window. Values that the table lacks stay as in
  /// the layout. Most parts are as large as their picture.
  void dress(W widget, std::string_view part) {
    const Value& art = conf[part];
    const Value& off = art[3];
    if (const auto picture = art[1].text(""); !picture.empty()) widget->setPictureName(std::string(picture));
    move(widget, float(off[1].number(0)), float(off[2].number(0)));
  }
  /// Makes the close button as large as its picture, so that players can press all of it. Its middle stays in place.
  void fitCloseButton() {
    const auto file = the<Pictures>().fileSizeOf(ui.closeBtn->picture);
    if (!file) return;
    move(ui.closeBtn, (ui.closeBtn->width - file->width) / 2, (ui.closeBtn->height - file->height) / 2);
    ui.closeBtn->setSize(file->width, file->height);
  }
  static void resize(Widget& widget, const Value& size, float lessWide = 0, float lessHigh = 0) {
    if (size[1] && size[2]) widget.setSize(float(size[1].number()) - lessWide, float(size[2].number()) - lessHigh);
  }
  /// Gives the tabs the colours, pictures and sizes from the festival's table. For the picture "a.png", the chosen tab has a_s.png, and the
  /// others have a_n.png.
  void dressTabs() {
    constexpr float frameWidth = 18, frameHeight = 23;  // of the picture behind the tabs, together at both sides
    resize(root().child("s_left_list_view"), conf["tab_bg"][2], frameWidth, frameHeight);
    Widget& tab = getTabPattern();
    Widget& label = tab.child("lab");
    const Value& colours = conf["tab_color"];
    if (const auto usual = colours[1].text(""); !usual.empty()) {
      TextStyle style = label.style;
      style.colour = Color::parseStr(usual);
      label.style = style;
    }
    if (const auto chosen = colours[2].text(""); !chosen.empty()) label.chosenColour = Color::parseStr(chosen);
    const Value& icon = conf["tab_icon"];
    std::string picture(icon[1].text(""));
    if (!picture.ends_with(".png")) return;
    picture.resize(picture.size() - std::string_view(".png").size());
    resize(tab, icon[2]);
    for (auto [part, ending] : {std::pair("back", "_n.png"), {"select", "_s.png"}}) {
      Widget& look = tab.child(part);
      look.elsePicture = *look.picture;
      look.setPictureName(picture + ending);
      resize(look, icon[2]);
    }
    resize(label, conf["tab_lab"][2]);
    const Value& off = conf["tab_lab"][3];
    move({&label}, float(off[1].number(0)), float(off[2].number(0)));
  }
  bool holds(const Act& act) const override { return festival && act.festival == festival; }
  bool hidesOnlyTab() const override { return false; }  // the window's picture has a place for tabs
  static Contents getContents() {
    Contents all;
    for (auto& part : getFestivalParts(myself()))
      if (part.open) all.push_back({part.festival, part.type, part.sentStage});
    return all;
  }
  /// When a part of the festival ends, its page and its tab stay, so that the player can read on. closeIfChanged ends the window.
  void onChange(const Event::FactsChange&) override {}
  void onFestivals(const Event::FestivalInfoUpdate&) { closeIfChanged(); }
  void onDay(const Event::IsOtherDayChange&) { close(); }
};
const TabWindow window{{.name = "FestivalBaseView_1", .layout = "FestivalBaseView", .sys_id = {SYS_FESTIVAL_1}, .red_dot = 100145000},
                       Frame::Window,
                       "",
                       {},
                       madeOf<FestivalBaseView_1>};
}  // namespace

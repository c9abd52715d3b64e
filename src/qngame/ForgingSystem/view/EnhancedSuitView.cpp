/*
 * Shows the enhancement suit's present and next level side by side, with the condition for raising
 * it and a button to do so. Opening the view and each levels event run updateView(), which reads
 * everything anew from the controller. A click sends a request, and the display changes once the
 * server's levels arrive.
 */
#include "core/ui/view.h"
#include "qngame/ForgingSystem/ForgingSystemController.h"
#include "qngame/shared/character/AttributeText.h"
#include "qngame/shared/item/BagController.h"

namespace {
/// The enhancement suit of one worn package: what it gives now and next.
class EnhancedSuitView : public BaseView {
  struct Line {
    W attrname, attrvalue;
  };
  using Lines = RowList<Line, std::pair<std::string, std::string>>;
  struct {
    W btnUpLevel, labUp, level1, level2, condition;
    // Present level in lv1, next level in lv2.
    Lines lv1, lv2;
  } ui = bound();
  PackageType package = PACKAGE_TYPE_EQUIP_NORMAL;
  const ForgingSystemController& forging = the<ForgingSystemController>();

 public:
  EnhancedSuitView() {
    listen<&EnhancedSuitView::onLevels>();
    onClick<&EnhancedSuitView::raise>(ui.btnUpLevel);
    for (Lines* list : {&ui.lv1, &ui.lv2})
      list->onDraw([](Line& w, const auto& line) { w.attrname->setText(line.first), w.attrvalue->setText(line.second); });
  }
  void updateView(const Open::EnhancedSuitView& how) {
    package = how.package;
    const i64 level = forging.getEnhancedSuitLevel(package);
    showLevel(ui.level1, ui.lv1, level);
    showLevel(ui.level2, ui.lv2, level + 1);
    const auto next = forging.getEnhancedSuitConfig(level + 1);
    // Counts the parts that have reached what the next level requires. Ten fulfil the condition,
    // so the colour changes at exactly that number.
    const i64 n = next ? forging.getEnhancedNum(next->req_level, package) : 0;
    ui.labUp->setText(next ? "升  级" : "已满级");
    ui.condition->setText(!next ? ""
                                : text("<font align = center>升级条件：全身装备强化+%s<font color = %s>（%s/%s）</font>", next->req_level,
                                       Color::COLOR_NEED[n == 10 ? 1 : 2], n, 10));
    // The same check decides about the button here and about sending in raise(), so the two agree
    // on when the suit can rise.
    const bool can{forging.checkSuitIsCanEnhanced(package)};
    ui.btnUpLevel->setEnabled(can);
    ui.btnUpLevel->flash(can);
  }

 private:
  void onLevels(const Event::EnhancedLevels& e) { updateView({e.package}); }
  void showLevel(W label, Lines& list, i64 level) {
    // Level 0 has no gains of its own, so it borrows the attribute names of level 1. Past the
    // highest level there is no row, and the label says so.
    const auto row = forging.getEnhancedSuitConfig(std::max<i64>(level, 1));
    label->setText(row ? text("Lv.%s", level) : "已满级");
    if (!row) return;
    // Attributes depend on the job, which is taken from the hero or the player according to the
    // package.
    const int job = characterOf(isHeroPackage(package)).job;
    const auto entries = getTheAttrFormatTable(row->attr_id, {.job = job});
    // Names and values come from two passes over the same entries, one with the values blank and
    // one with the names blank. Both must keep the same order and length, as the loop below pairs
    // them by index.
    const auto names = formatTheAttrTabToStrTab(entries, {.colorName = "#a7805d", .noValue = ""});
    auto shown = AttrShow{.colorValue = "#e1e1e1", .noName = ""};
    // Replaces the borrowed values of level 1 by zeros.
    if (!level) shown.noValue = "0";
    const auto values = formatTheAttrTabToStrTab(entries, shown);
    std::vector<std::pair<std::string, std::string>> lines;
    for (size_t i = 0; i < names.size(); ++i)
      lines.emplace_back(text("<font align = right>%s</font>", names[i]), text("<font align = center>%s</font>", values[i]));
    list.show(lines);
  }
  void raise() {
    // Asks again at the moment of the click and shows the reason if the suit cannot rise.
    if (auto can = forging.checkSuitIsCanEnhanced(package); !can) return refuse(can);
    if (package == PACKAGE_TYPE_EQUIP_NORMAL)
      send<c2s::up_addition_suit>();
    else
      send<c2s::hero_up_addition_suit>();
  }
};
const View<EnhancedSuitView> view{{.style = Style::Modal}};
}  // namespace

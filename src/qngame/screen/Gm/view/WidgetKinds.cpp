#include "core/ui/view.h"
#include "qngame/shared/character/Figures.h"

namespace {
/// Shows every kind of widget in its usual forms, for people who write layouts.
class WidgetKinds : public BaseView {
  struct Line {
    W rank, name, value;
  };
  struct {
    W red, hero, beast;
    RowList<Line, i64> lines;
  } ui = bound();

 public:
  WidgetKinds() {
    ui.red->redDot = true;
    constexpr i64 warrior = 2050151, monster = 1001;  // looks
    addModelInWidget(ui.hero, warrior);
    addModelInWidget(ui.beast, monster);
    ui.lines.onDraw([](Line& line, i64 rank) {
      line.rank->setText(std::to_string(rank));
      line.name->setText(text("第%s名", rank));
      line.value->setText(text("%s级", 300 - rank));
    });
    ui.lines.onSelect([](i64) {});  // a click marks the row
    ui.lines.show({1, 2, 3, 4, 5, 6, 7, 8});
  }
};
const View<WidgetKinds> view;
}  // namespace

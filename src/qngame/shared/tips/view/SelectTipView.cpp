/*
 * Shows a list of texts beside the widget that asked for it, and reports which one was touched.
 * updateView() keeps the request, since its callbacks are needed later: callFunc after a choice,
 * onClose when the window closes.
 */
#include "core/ui/sample.h"
#include "core/ui/view.h"
#include "qngame/shared/tips/tipViews.h"
#include "qngame/shared/tips/view/FittedArea.h"
#include "qngame/shared/tips/view/beside.h"

namespace {
/// A drop-down list.
class SelectTipView : public BaseView {
  struct Line {
    W lab;
  };
  struct {
    RowList<Line, std::string> choices;
  } ui = bound();
  FittedArea fitted{root(), *ui.choices};

 public:
  void updateView(const Open::SelectTipView& how) {
    select = how.select;
    ui.choices.onDraw([](Line& line, const std::string& text) { line.lab->setText(text); });
    ui.choices.onClick([this](const std::string& text) { choose(text); });
    ui.choices.show(select.showTab);
    constexpr float row = 46;
    fitted.fit(row * float(select.showTab.size()));
    standBeside(root(), select.parent, select.offx, select.offy);
  }
  void onClose() override {
    // Emptied before the call, so that it can't run twice for one request.
    if (const auto call = std::exchange(select.onClose, {})) call();
  }

 private:
  void choose(const std::string& text) {
    // Counts from 1: the second of three texts gives 2. Of equal texts, the first one's number is
    // reported.
    const i64 chosen = std::ranges::find(select.showTab, text) - select.showTab.begin() + 1;
    const auto call = select.callFunc;
    close();
    if (call) call(chosen);
  }
  TipSelect select;
};
const View<SelectTipView> view{{.order = UI_ORDER_TIP, .style = Style::Prop}};
const Sample sample{Open::SelectTipView{{{}, {"第一重", "第二重", "第三重"}}}};
}  // namespace

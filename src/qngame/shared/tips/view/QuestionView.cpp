#include "core/ui/sample.h"
#include "core/ui/view.h"
#include "qngame/shared/tips/tipViews.h"
#include "qngame/shared/tips/view/FittedArea.h"

namespace {
/// A message or a question. Those that come while one is open wait for their turn.
class QuestionView : public BaseView {
  struct {
    W lab, btnFirst, btnSecond, btnClose, check;
  } ui = bound();
  FittedArea fitted{root(), *ui.lab};

 public:
  QuestionView() {
    onClick<&QuestionView::first>(ui.btnFirst);
    onClick<&QuestionView::second>(ui.btnSecond);
    onClick<&QuestionView::second>(ui.btnClose);
    listen<&QuestionView::onMap, &QuestionView::onClosed>();
  }
  void updateView(const Open::QuestionView& how) {
    const bool hasAskerClosed = how.of && the<ViewManager>().getOpenedUI(how.of->getName()) != how.of;
    if (!hasAskerClosed) waiting.push_back(how);
    if (waiting.empty()) return close();
    if (waiting.size() == 1) draw();
  }

 private:
  void draw() {
    const auto& q = waiting.front();
    root().setText(q.question.title);
    ui.lab->setText(text("<font align = center>%s</font>", q.question.text));
    ui.btnFirst->setText(q.question.firstText);
    ui.btnSecond->setText(q.question.secondText);
    ui.btnSecond->setVisible(!q.question.secondText.empty());
    // A window's message may have a single button that does something, such as leading to the shop. The cross declines it.
    ui.btnClose->setVisible(q.of && q.question.onFirst && q.question.secondText.empty());
    const bool isSecondYes = q.question.onSecond && !q.question.onFirst;
    const W yes = isSecondYes ? ui.btnSecond : ui.btnFirst;
    const W no = isSecondYes ? ui.btnFirst : ui.btnSecond;
    for (auto key : {"main", "enter"}) {
      yes->setIntParam(key, true);
      no->setIntParam(key, false);
    }
    // Escape means no, but yes to the question whether to leave.
    yes->setIntParam("escape", q.question.leaves);
    no->setIntParam("escape", !q.question.leaves);
    constexpr float alone = 180, left = 60;
    ui.btnFirst->x = q.question.secondText.empty() ? alone : left;
    ui.check->setVisible(!q.checkText.empty());
    ui.check->checked = q.checked;
    ui.check->setText(q.checkText);
    fitted.fit(ui.lab->getTextBlock().height);
  }
  /// Drops questions of the map that the player has left: a late answer would lead them out of the next place.
  void onMap(const Event::MapChange& e) {
    drop([&](auto& q) { return q.map && q.map != e.mapId; });
  }
  /// Drops the questions of a view that has closed, as many do at midnight.
  void onClosed(const Event::UICloseEnd& e) {
    drop([&](auto& q) { return q.of == e.ui; });
  }
  template <class F> void drop(F isOutdated) {
    if (!std::erase_if(waiting, isOutdated)) return;
    if (waiting.empty())
      close();
    else
      draw();
  }
  void first() { answer(&TipConfirm::onFirst); }
  void second() { answer(&TipConfirm::onSecond); }
  /// The next question opens the window anew: a second quick touch, which was meant for this one, doesn't answer it.
  void answer(Call TipConfirm::* which) {
    const auto all = std::move(waiting);
    const auto& q = all.front();
    const bool checked = ui.check->checked;
    close();
    for (auto& next : std::span(all).subspan(1)) open(next);
    if (q.onAnswer) q.onAnswer(checked);
    if (const auto& call = q.question.*which) call();
  }
  std::vector<Open::QuestionView> waiting;  // the first one is shown
};
const View<QuestionView> view{{.order = UI_ORDER_TIP + 40, .style = Style::Modal}};
const Sample sample{Open::QuestionView{.question = {.text = "是否花费100钻石？"}, .checkText = "今日不再提示"}};
}  // namespace

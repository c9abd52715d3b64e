/*
 * Shows the town quiz as the server last reported it. Each message passes through updateView(),
 * which keeps a copy and fills in the question and answers; a timer then redraws only the
 * countdown and hint from that copy and the player's position. Clicking an answer submits nothing:
 * it sends the player to that place, and the server judges where they stand.
 */
#include "core/data/gamedata.h"
#include "core/ui/sample.h"
#include "qngame/events/Topic/CityQuiz.h"
#include "qngame/events/Topic/messages.h"
#include "qngame/shared/tips/view/quiet.h"
#include "qngame/shared/world/MainTown.h"
#include "qngame/world/Scene/SceneController.h"

namespace {
/// Shows a question of the schoolmaster, and leads to the places of its answers.
class CityQuizView : public BaseView {
  struct {
    W closeBtn, lab_number, lab_time, lab_question, lab_state;
    std::array<W, 4> btnAnswer_;
  } ui = bound();
  s2c::city_quiz quiz;
  Timer clock;

 public:
  CityQuizView() {
    onClick<&CityQuizView::leave>(ui.closeBtn);
    for (i64 place = 1; place <= std::ssize(ui.btnAnswer_); ++place) onClick<&CityQuizView::goTo>(nth(ui.btnAnswer_, place), place);
  }
  void updateView(const Open::CityQuizView& how) {
    quiz = how.quiz;
    const auto row = table<CityQuizData>().find(quiz.question);
    ui.lab_number->setText(row ? text("第%s/%s题", quiz.number, CityQuiz::questions) : "");
    ui.lab_question->setText(row ? std::string(row->question) : "答题即将开始，请在答题夫子身旁等候。");
    // With order {2, 1, 3, 4}, button A shows answer 2, a wrong one, and B the right one.
    for (size_t i = 0; i < ui.btnAnswer_.size(); ++i) {
      const bool known = row && i < quiz.order.size();
      ui.btnAnswer_[i]->setVisible(known);
      if (known) ui.btnAnswer_[i]->setText(text("%s. %s", nameOf(i64(i) + 1), row->answer(quiz.order[i])));
      // Places count from 1, so while `right` is 0 all buttons stay white.
      ui.btnAnswer_[i]->setColour(quiz.right == i64(i) + 1 ? Color::GREEN : Color::WHITE);
    }
    showState();
    clock = every(0.2, [this] { showState(); });
  }

 private:
  static std::string nameOf(i64 place) { return std::string(1, char('A' + place - 1)); }
  // Other maps have the same cell coordinates, hence the check for the town.
  static i64 ownPlace() {
    const auto me = the<SceneController>().getMainPlayerVo();
    return me && the<SceneController>().getCurMapId() == mainTown ? CityQuiz::placeOf(me->getGridPos()) : 0;
  }
  void showState() {
    // Stays at 0 once the time is up, until the next message.
    const double left = double(quiz.until) - the<GameData>().getCurServerTime();
    ui.lab_time->setText(text("%s秒", i64(std::max(0.0, left))));
    ui.lab_state->setText(text("%s　已答对%s题", hint(), quiz.score));
  }
  std::string hint() const {
    if (quiz.right) return text("正确答案：%s", nameOf(quiz.right));
    if (!quiz.number) return "越早站定，奖励越多";
    const i64 place = ownPlace();
    return place ? text("你站在%s区", nameOf(place)) : "点击答案前往所在区域";
  }
  // Only this button tells the server, which then drops the player's score; TopicController closes
  // the window without leaving the quiz.
  void leave() {
    send<c2s::leave_city_quiz>();
    close();
  }
  void goTo(i64 place) { the<SceneController>().orderTo(mainTown, nth(CityQuiz::places, place)); }
};
const View<CityQuizView> view{{.order = UI_ORDER_MAIN + 1, .style = Style::None, .allwayAlive = true, .isSilent = silent}};
const Sample sample{Open::CityQuizView{{.number = 1, .question = 1, .order = {2, 1, 3, 4}}}};
}  // namespace

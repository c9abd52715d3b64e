#include "core/data/time.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/events/Festival/pages/Bosses/BossPage.h"
#include "qngame/events/Topic/TopicController.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/world/MainTown.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
/// Shows a boss during the day, and a quiz in the evening.
class FestivalType20 : public BossPage {
  struct {
    W btn_tiaozhan;
  } ui = bound();

 public:
  FestivalType20() { onClick<&FestivalType20::go>(ui.btn_tiaozhan); }

 private:
  static bool isQuizOn() { return ask(Ask::getActIsOpen{TopicConst::quiz}); }
  void tick() override {
    const bool isBossOut = shown().findLastAlive();
    const bool isQuiz = isQuizOn();
    ui.btn_tiaozhan->setText(isBossOut && !isQuiz ? "击退魔神" : "猜灯谜");
    ui.btn_tiaozhan->grey = !isBossOut && !isQuiz;
    ui.btn_tiaozhan->flash(isBossOut || isQuiz);
  }
  void go() {
    constexpr i64 festivalInTown = 25;
    if (!isQuizOn()) return challenge("活动每晚19：00开启");  // leads to the boss; if there is none, says when the quiz begins
    if (the<MainPlayData>().mapId != mainTown) TransportUtil::goToPlace(festivalInTown);
    getWindow().close();
    the<TopicController>().showQuestionPlane();
  }
};
const ActView<FestivalType20> page;

/// The panel with the questions of the evening.
class FestivalType20_1 : public BaseView {
  struct Riddle {
    std::string question;
    std::vector<std::string> answer;  // the right one comes first; players see them in another order
  };
  struct {
    W startPlane, endPlane, answerPlane, lab_start_time, lab_end_time, lab_next_time, lab_timedes, lab_question_num, lab_question;
    W img_jesuan, img_jesuan2, btn_rank;
    std::array<W, 4> lab_answer, isSelect;
  } ui = bound();
  Act act{};
  double quizBegin = 0, quizEnd = 0;
  W countdown;              // the label that counts down now, if any
  double countdownEnd = 0;  // the moment to which that label counts
  i64 number = 0;           // the number of the question that is shown
  i64 chosen = 0;           // the place that the player has touched since this question came; 0: none
  i64 stamped = 0;          // the last question whose answer was stamped as right or wrong
  Timer clock;

 public:
  FestivalType20_1() {
    listen<&FestivalType20_1::onQuiz>();
    ui.btn_rank->clicked = [] { the<ViewManager>().open("TopicRank"); };
    for (size_t i = 0; i < ui.lab_answer.size(); ++i) {
      const auto answer = [this, place = i64(i) + 1] { choose(place); };
      ui.lab_answer[i]->elementClicked = [answer](const std::string&) { answer(); };
      ui.lab_answer[i]->clicked = answer;  // the text is short, so touches beside it also count
    }
  }
  void updateView() {
    constexpr double beat = 0.3;
    const auto& acts = the<ActManagerController>().getActs();
    const auto mine = std::ranges::find(acts, "FestivalType20", &Act::view);
    if (mine == acts.end()) return showPlane({});  // no festival has a quiz
    act = *mine;
    quizBegin = Time::getTimeStampByStr(act["dm_time"][1].text());
    quizEnd = Time::getTimeStampByStr(act["dm_time"][2].text());
    refresh();
    clock = every(beat, [this] { tick(); });
  }

 private:
  void onQuiz(const Event::QuizChange&) {
    if (act.conf) refresh();
  }
  void showPlane(W shown) {
    for (W plane : {ui.startPlane, ui.endPlane, ui.answerPlane}) plane->setVisible(plane.widget == shown.widget);
  }
  void countTo(W label, double moment) {
    countdown = label;
    countdownEnd = moment;
  }
  void refresh() {
    constexpr double lobby = 60;  // seconds before the first question, and after the last
    const double now = the<GameData>().getCurServerTime();
    countTo({}, 0);  // stops the countdown
    if (now <= quizBegin + lobby) {
      showPlane(ui.startPlane);
      return countTo(ui.lab_start_time, quizBegin + lobby);
    }
    if (now >= quizEnd - lobby) {
      showPlane(ui.endPlane);
      return countTo(ui.lab_end_time, quizEnd);
    }
    const auto& question = the<TopicController>().get_festival_question_data();
    showPlane(question.question_order ? ui.answerPlane : W());
    if (!question.question_order) return;
    if (number != question.question_order) chosen = 0;
    number = question.question_order;
    showQuestion(question, the<TopicController>().get_festival_ans_data());
  }
  void showQuestion(const s2c::festival_question_info& question, const s2c::festival_sync_ans_aty_ans& answer) {
    const double now = the<GameData>().getCurServerTime();
    if (now <= double(question.time)) {
      countTo(ui.lab_next_time, double(question.time));
      ui.lab_timedes->setText("答案公布时间：");
    } else if (now <= double(answer.time)) {
      countTo(ui.lab_next_time, double(answer.time));
      ui.lab_timedes->setText("下题刷新时间：");
    }
    const auto& bank = literal<std::map<i64, Riddle>>(act["dm_conf"][act.stage]);
    const auto known = bank.find(question.question);
    static const Riddle none{};
    const Riddle& riddle = known == bank.end() ? none : known->second;
    ui.lab_question_num->setText(text("第%s/%s题目", question.question_order, act["dm_max_num"].number()));
    ui.lab_question->setText(riddle.question);
    for (i64 place = 1; place <= std::ssize(ui.lab_answer); ++place) showAnswer(place, riddle, question.ans_order, answer);
    showStamp(answer);
  }
  void showAnswer(i64 place, const Riddle& riddle, const List& order, const s2c::festival_sync_ans_aty_ans& answer) {
    const size_t i = size_t(place - 1);
    const i64 numberInTable = valueAt(order, i);  // the answers are shown in another order than in the table
    const std::string words = hasPlace(riddle.answer, numberInTable) ? nth(riddle.answer, numberInTable) : "";
    ui.lab_answer[i]->setText(text("<font underline=2 touch='true' value=%s color=%s>%s.%s</font>", place, colourOf(place, answer),
                                   std::string(1, char('A' + i)), words));
    const i64 own = chosen ? chosen : answer.self_ans;
    ui.isSelect[i]->setVisible(place == own);
  }
  /// Once the right answer is known, it is green, and the player's wrong one is red.
  static const char* colourOf(i64 place, const s2c::festival_sync_ans_aty_ans& answer) {
    if (place == answer.right_ans) return "#00ff00";
    const bool isWrongChoice = answer.right_ans && place == answer.self_ans;
    return isWrongChoice ? "#ff0000" : "#d8ba80";
  }
  void showStamp(const s2c::festival_sync_ans_aty_ans& answer) {
    const bool isJudged = answer.right_ans > 0;
    const bool isRight = answer.self_ans == answer.right_ans;
    for (W stamp : {ui.img_jesuan, ui.img_jesuan2}) {
      stamp->setVisible(isJudged);
      stamp->setPictureName(isRight ? "topic_img6.png" : "topic_img5.png");
      stamp->setText(isRight ? "答 对" : "答 错");
    }
    if (!isJudged || stamped == number) return;
    stamped = number;
    playStamp();
  }
  /// The stamp comes down with a ripple, and both fade.
  void playStamp() {
    constexpr double falls = 0.2, ripples = 0.5, stays = 1.6, fades = 0.2;  // seconds
    const auto& stamp = ui.img_jesuan;
    const auto& ripple = ui.img_jesuan2;
    for (W w : {stamp, ripple}) w->stopAllActions();
    stamp->opacity = 0.5f;
    stamp->scale = 3;
    ripple->opacity = 0;
    stamp->runAction(Action::sequence(
        {Action::together({Action::fadeIn(falls), Action::scaleTo(falls, 1)}), Action::delay(stays + ripples), Action::fadeOut(fades)}));
    ripple->runAction(Action::sequence({Action::delay(falls), Action::together({Action::fadeIn(0), Action::scaleTo(0, 2)}),
                                        Action::together({Action::scaleTo(ripples, 0.5), Action::fadeOut(ripples)})}));
  }
  void tick() {
    const double now = the<GameData>().getCurServerTime();
    if (now > quizEnd) return close();
    if (!countdown.widget) return;
    countdown->setText(now > countdownEnd ? "" : text("%s", i64(countdownEnd - now)));
    if (now > countdownEnd) refresh();  // the next part of the quiz begins
  }
  void choose(i64 place) {
    const bool isAnswerOut = the<TopicController>().get_festival_ans_data().right_ans != 0;
    if (isAnswerOut) return;
    chosen = place;
    send<c2s::exec_festival_event>(act.festival, act.index, place);
    refresh();
  }
};
const View<FestivalType20_1> panel;
}  // namespace

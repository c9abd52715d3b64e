#include "qngame/events/Topic/TopicController.h"

#include "core/ui/view.h"
#include "qngame/events/ActManager/ActManagerController.h"
#include "qngame/events/Topic/CityQuiz.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/tips/tipViews.h"
#include "qngame/shared/world/MainTown.h"
#include "qngame/shared/world/TransportUtil.h"

using namespace TopicConst;
static const Controller<TopicController> controller{211};
static constexpr std::string_view panel = "FestivalType20_1";

TopicController::TopicController() {
  using Me = TopicController;
  receive<&Me::festival_question_info, &Me::festival_sync_ans_aty_ans, &Me::answer_aty_rank, &Me::sync_ans_aty_score, &Me::city_quiz>();
  listen<&Me::onMapChange, &Me::onActivity, &Me::onFacts>();
  replies<&Me::isInQuiz>(this);
}
void TopicController::userInfoReset() {
  question = {};
  answer = {};
  rank = {};
  score = map = 0;
  isOffered = hasAnswered = false;
  the<ViewManager>().close("CityQuizView");
}
void TopicController::clear_festival_question_info() {
  question = {};
  answer = {};
  dispatch(Event::QuizChange{});
}
void TopicController::festival_question_info(const s2c::festival_question_info& m) {
  if (m.question_order != question.question_order) answer = {};
  question = m;
  dispatch(Event::QuizChange{});
}
void TopicController::festival_sync_ans_aty_ans(const s2c::festival_sync_ans_aty_ans& m) {
  answer = m;
  hasAnswered |= m.self_ans > 0;
  dispatch(Event::QuizChange{});
}
void TopicController::answer_aty_rank(const s2c::answer_aty_rank& m) {
  rank = m;
  dispatch(Event::QuizRankChange{});
}
void TopicController::sync_ans_aty_score(const s2c::sync_ans_aty_score& m) {
  score = m.score;
  dispatch(Event::QuizRankChange{});
}
/// Shows questions only in the town. Elsewhere they would cover a fight, and the button that leaves it.
void TopicController::city_quiz(const s2c::city_quiz& m) {
  const bool isOver = !m.until;
  const bool isInTown = the<MainPlayData>().mapId == mainTown;
  if (!isOver) {
    if (isInTown) open(Open::CityQuizView{m});
    return;
  }
  if (!the<ViewManager>().getOpenedUI("CityQuizView")) return;
  the<ViewManager>().close("CityQuizView");
  const Open::TextTipsView result{text("答题结束，%s题中你答对了%s题。", CityQuiz::questions, m.score), "金榜题名"};
  the<ViewManager>().open("TextResultView", nullptr, &result);
  if (isInTown) ask(Ask::DelaySetAutoGJ{});  // leads the player back to the hunt
}
i64 TopicController::getMyRank() const {
  const auto place = std::ranges::find(rank.ids, the<MainPlayData>().playerId);
  return place == rank.ids.end() ? 0 : place - rank.ids.begin() + 1;
}

/// The evening quiz comes only during festivals that have a page for it.
static bool isQuizOfFestivalOpen() {
  return TransportUtil::is_open_sys(SYS_FESTIVAL_1) &&
         std::ranges::any_of(the<ActManagerController>().getActs(), [](auto& act) { return act.open && act.view == "FestivalType20"; });
}
/// Whether the evening quiz runs, and the player is where it is held.
static bool isHeldHere() { return ask(Ask::getActIsOpen{quiz}) && the<MainPlayData>().mapId == mainTown && isQuizOfFestivalOpen(); }
bool TopicController::isInQuiz(const Ask::isInQuiz&) {
  return isHeldHere() || (the<MainPlayData>().mapId == mainTown && the<ViewManager>().isOpened("CityQuizView"));
}
void TopicController::showQuestionPlane() {
  auto& views = the<ViewManager>();
  if (!isHeldHere() || views.getOpenedUI(panel)) return;
  views.open(panel);
  if (the<HudController>().getOpenState()) the<HudController>().OpenMenu();  // folds the menu, since it is open
}
/// Opens the panel when the player comes to the town from another map. An escort begins with a jump within the town, which must not open
/// the panel again.
void TopicController::onMapChange(const Event::MapChange& e) {
  const bool hasCome = map != e.mapId;
  map = e.mapId;
  if (e.mapId != mainTown) the<ViewManager>().close("CityQuizView");
  if (!isHeldHere())
    the<ViewManager>().close(panel);
  else if (hasCome)
    showQuestionPlane();
}
/// The player may already be in the town when a festival with a quiz begins.
void TopicController::onFacts(const Event::FactsChange&) {
  const bool wasOffered = isOffered;
  isOffered = isQuizOfFestivalOpen();
  if (isOffered && !wasOffered) showQuestionPlane();
}
void TopicController::onActivity(const Event::SYNC_ACTIVITY_STATUS& e) {
  if (e.type != quiz) return;
  if (e.status) return showQuestionPlane();
  the<ViewManager>().close(panel);
  const bool hasTakenPart = hasAnswered || score;
  hasAnswered = false;
  if (!hasTakenPart || !isQuizOfFestivalOpen() || the<MainPlayData>().mapId != mainTown) return;
  showTopicResult();
  ask(Ask::DelaySetAutoGJ{});  // leads the player back to the hunt
}
void TopicController::showTopicResult() {
  if (!the<ViewManager>().getOpenedUI("TopicResultBaseView")) the<ViewManager>().open("TopicResultBaseView");
}

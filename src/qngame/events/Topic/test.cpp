#include "core/ui/view.h"
#include "later.h"
#include "localserver/belongings.h"
#include "localserver/modules.h"
#include "localserver/world.h"
#include "playing.h"
#include "qngame/contests/YaBiao/YaBiaoController.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/events/Festival/messages.h"
#include "qngame/events/Topic/CityQuiz.h"
#include "qngame/events/Topic/TopicController.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/world/MainTown.h"
#include "qngame/world/AI/AIController.h"
#include "qngame/world/NpcView/messages.h"
#include "seen.h"

namespace {
/// An evening of the first festival, which begins on the player's first day.
struct Quiz : Playing {
  static constexpr i64 prize = 60161002;
  // moments in the festival's quiz, where a new question comes every 39 seconds
  static constexpr i64 lobby = 190030, firstQuestion = 190101, firstAnswer = 190130, secondQuestion = 190145, secondAnswer = 190210,
                       quizIsOver = 191501;
  // moments in the town's quiz, where a new question comes every 40 seconds
  static constexpr i64 townLobby = 193030, townQuestion = 193101, townAnswer = 193130, townQuizIsOver = 194001;
  Quiz() {
    constexpr i64 noon = 120000;  // hours before the quizzes
    at(noon);
    login(Warrior, 300);
    World(session()).enterMap(mainTown);
    step(0.2);
  }
  void at(i64 hhmmss) {
    getServer().calendar.set(20261223'000000 + hhmmss);  // a Wednesday, when the town's quiz is held, too
    getServer().sendCalendar();
    step(1.1);  // the server sends once a second which events have begun or ended
  }
  void answer(i64 place) {
    constexpr i64 festival = 1, page = 20;
    send<c2s::exec_festival_event>(festival, page, place);
    step(0.1);
  }
  bool huntsAgain() {
    step(4);  // until the player has been led back
    return the<MainPlayData>().mapId != mainTown && !the<AIController>().isNoAI();
  }
  TopicController& quiz = the<TopicController>();
  i64 rightPlace() {
    const auto& order = quiz.get_festival_question_data().ans_order;
    return std::ranges::find(order, 1) - order.begin() + 1;  // answer 1 is the right one
  }
  i64 wrongPlace() { return rightPlace() % 4 + 1; }
  /// The place of the right answer to the question that the town's quiz shows; 0 if the table has no such question.
  i64 rightPlaceInTown() {
    constexpr size_t answerBegins = 3;  // after "A. "
    for (auto& row : table<CityQuizData>().all()) {
      if (text("CityQuizView", "lab_question") != row.question) continue;
      for (i64 place = 1; place <= 4; ++place)
        if (text("CityQuizView", ::text("btnAnswer_%s", place)).substr(answerBegins) == row.right) return place;
    }
    return 0;
  }
  /// The prize for a player who gives that many right answers, closes the game, and comes back after the quiz.
  i64 prizeForLeavingAfter(i64 answers) {
    at(190000);
    i64 lastAnswered = 0;  // the number of the question
    while (lastAnswered < answers) {
      const i64 asked = quiz.get_festival_question_data().question_order;
      const bool isNewQuestion = asked != lastAnswered;
      if (isNewQuestion) answer(rightPlace());
      lastAnswered = asked;
      step(5);
    }
    step(35);  // until the last answer has counted
    const i64 before = Belongings(session()).count(prize);
    playOn(*this, 20261223'191600);
    step(2);
    return Belongings(session()).count(prize) - before;
  }
};
}  // namespace

TEST_F(Quiz, needsAFestival) {
  server(s2c::festival_info{});
  server(s2c::activity_status{TopicConst::quiz, true});
  step(0.2);
  EXPECT_FALSE(the<ViewManager>().isOpened("FestivalType20_1"));
}

TEST_F(Quiz, isHiddenFromPlayersWithoutFestivals) {
  restart();
  getServer().character = {};
  login(Warrior, 12);  // festivals open at level 50
  World(session()).enterMap(mainTown);
  at(firstQuestion + 9);  // seconds
  EXPECT_GT(the<TopicController>().get_festival_question_data().question_order, 0);
  EXPECT_FALSE(isOpen("FestivalType20_1"));
  at(quizIsOver);
  EXPECT_FALSE(isOpen("TopicResultBaseView"));
}

TEST_F(Quiz, runsFromTheFirstQuestionToThePrizes) {
  EXPECT_FALSE(ask(Ask::getActIsOpen{TopicConst::quiz}));
  at(lobby);
  EXPECT_TRUE(ask(Ask::getActIsOpen{TopicConst::quiz}));
  EXPECT_EQ(quiz.get_festival_question_data().question_order, 0);
  at(firstQuestion);
  EXPECT_EQ(quiz.get_festival_question_data().question_order, 1);
  EXPECT_TRUE(the<ViewManager>().isOpened("FestivalType20_1"));
  answer(wrongPlace());
  answer(rightPlace());  // the player changes the answer
  at(firstAnswer);
  EXPECT_EQ(quiz.get_festival_ans_data().right_ans, rightPlace());
  EXPECT_EQ(quiz.get_sync_ans_aty_score_data(), 10);
  EXPECT_EQ(quiz.getMyRank(), 1);
  answer(1);
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"现在不能答题"});
  at(secondQuestion);
  EXPECT_EQ(quiz.get_festival_question_data().question_order, 2);
  EXPECT_EQ(quiz.get_festival_ans_data().right_ans, 0);
  const i64 before = Belongings(session()).count(prize);
  at(quizIsOver);
  EXPECT_FALSE(ask(Ask::getActIsOpen{TopicConst::quiz}));
  EXPECT_TRUE(the<ViewManager>().isOpened("TopicResultView"));
  EXPECT_EQ(text("TopicResultView", "myRank"), "第1名");
  EXPECT_TRUE(huntsAgain());
  EXPECT_EQ(Belongings(session()).count(prize), before + 50);
  click("TopicResultView", "btnRank");
  EXPECT_EQ(text("TopicRank", "rankList.0.playerScore"), "<font align = center color = #ff002a>10</font>");
}
/// If the riddles came again, players would know the answers from the day before.
TEST_F(Quiz, hasNewRiddlesEachEvening) {
  std::set<i64> asked;
  constexpr i64 evenings[] = {20261223'190030, 20261224'190030, 20261225'190030};
  constexpr i64 eachEvening = 5;
  constexpr int untilTheFirst = 31, untilTheNext = 39;  // seconds
  for (const i64 evening : evenings) {
    playOn(*this, evening);
    for (i64 number = 1; number <= eachEvening; ++number) {
      step(number == 1 ? untilTheFirst : untilTheNext);
      asked.insert(the<TopicController>().get_festival_question_data().question);
    }
  }
  EXPECT_EQ(std::ssize(asked), eachEvening * std::ssize(evenings));
}
TEST_F(Quiz, showsItsResultEvenAfterWrongAnswers) {
  at(firstQuestion);
  answer(wrongPlace());
  at(firstAnswer);
  at(secondQuestion);
  at(quizIsOver);
  EXPECT_EQ(quiz.get_sync_ans_aty_score_data(), 0);
  EXPECT_TRUE(isOpen("TopicResultBaseView"));
}
TEST_F(Quiz, showsNoResultWithoutAnyAnswer) {
  at(firstQuestion);
  EXPECT_TRUE(the<ViewManager>().isOpened("FestivalType20_1"));
  at(quizIsOver);
  EXPECT_FALSE(ask(Ask::getActIsOpen{TopicConst::quiz}));
  EXPECT_FALSE(the<ViewManager>().isOpened("TopicResultBaseView"));
}
TEST_F(Quiz, hidesTheAnswerToAMissedQuestion) {
  at(firstAnswer);                                       // the player comes too late for the first question
  EXPECT_EQ(quiz.get_festival_ans_data().right_ans, 0);  // 0: the answer isn't told
  at(secondQuestion);
  EXPECT_EQ(quiz.get_festival_question_data().question_order, 2);
  at(secondAnswer);
  EXPECT_GT(quiz.get_festival_ans_data().right_ans, 0);  // all who are there when the answer comes can read it
  restart();
  login();  // players who come back see it only if they have answered the question
  EXPECT_EQ(the<TopicController>().get_festival_ans_data().right_ans, 0);
}
/// Players in the town's quiz are paid if they stand at the right answer when it is shown. A touch on an answer leads to its place.
TEST_F(Quiz, townQuizPaysForTheRightPlace) {
  constexpr i64 schoolmaster = 10334;
  const auto join = [this] {
    dispatch(Event::NPCClicked{schoolmaster});
    widget("activityPopupView", "items").children.back()->child("btnEnter").clicked();
    step(0.2);
  };
  const auto stateSays = [this](std::string_view words) { return text("CityQuizView", "lab_state").find(words) != std::string::npos; };
  at(townLobby);
  join();
  ASSERT_TRUE(the<ViewManager>().isOpened("CityQuizView"));
  EXPECT_FALSE(widget("CityQuizView", "btnAnswer_1").visible);

  at(townQuestion);
  const i64 right = rightPlaceInTown();
  ASSERT_TRUE(right);
  const i64 before = myself().owned(YuanBao);
  click("CityQuizView", ::text("btnAnswer_%s", right));
  step(30);  // until the right answer is shown
  EXPECT_TRUE(stateSays("正确答案")) << text("CityQuizView", "lab_state");
  EXPECT_TRUE(stateSays("已答对1题"));
  EXPECT_GT(myself().owned(YuanBao), before);

  click("CityQuizView", "closeBtn");  // leaves the quiz
  step(45);                           // until the next question has come
  EXPECT_FALSE(the<ViewManager>().isOpened("CityQuizView"));
  join();
  EXPECT_TRUE(the<ViewManager>().isOpened("CityQuizView"));
  at(townQuizIsOver);
  EXPECT_FALSE(the<ViewManager>().isOpened("CityQuizView"));
  EXPECT_NE(text("TextResultView", "area.lab").find("答对了0题"), std::string::npos)
      << "a player who leaves the quiz and joins it again begins with 0";
  EXPECT_TRUE(huntsAgain());
  step(61);  // a result closes by itself after a minute
  EXPECT_FALSE(the<ViewManager>().isOpened("TextResultView")) << "while it is open, no invitation to the next event can come";
}
/// The town's quiz is held on four evenings a week, and asks twelve questions on each.
TEST_F(Quiz, townQuizRepeatsNoQuestionInAWeek) {
  std::set<std::string> asked;
  constexpr i64 evenings[] = {20261228'193030, 20261230'193030, 20270101'193030, 20270103'193030};
  constexpr int untilTheFirst = 31, untilTheNext = 40;  // seconds
  for (const i64 evening : evenings) {
    playOn(*this, evening);
    send<c2s::join_quiz>();
    for (i64 number = 1; number <= CityQuiz::questions; ++number) {
      step(number == 1 ? untilTheFirst : untilTheNext);
      asked.insert(text("CityQuizView", "lab_question"));
    }
  }
  EXPECT_EQ(std::ssize(asked), CityQuiz::questions * std::ssize(evenings));
}
TEST_F(Quiz, popupsDontCoverTheTownQuiz) {
  at(townLobby);
  send<c2s::join_quiz>();
  step(0.2);
  ASSERT_TRUE(the<ViewManager>().isOpened("CityQuizView"));
  the<ViewManager>().open("guide_recommend_guild");
  step(5);
  EXPECT_FALSE(isOpen("guide_recommend_guild"));
  click("CityQuizView", "closeBtn");
  EXPECT_TRUE(comes("guide_recommend_guild"));  // in its turn, behind other popups that have waited, too
}
/// Players who leave the quiz for a fight must not count as taking part: after the fight, they would stand idle until the quiz is over.
TEST_F(Quiz, playersWhoFightElsewhereLeaveTheQuiz) {
  at(townLobby);
  send<c2s::join_quiz>();
  step(0.2);
  EXPECT_TRUE(::ask(Ask::isInQuiz{}));
  World(session()).enterField();
  step(0.5);
  EXPECT_FALSE(::ask(Ask::isInQuiz{}));
  at(townQuestion + 9);  // while the first question can be answered
  EXPECT_FALSE(the<ViewManager>().isOpened("CityQuizView")) << "a question would cover the way out of a dungeon";
  World(session()).enterMap(mainTown);
  step(2);
  EXPECT_TRUE(the<ViewManager>().isOpened("CityQuizView"));
}
/// When the last escort of the day ends between two questions, the player must not be sent hunting, away from the quiz.
TEST_F(Quiz, lastEscortOfTheDayKeepsThePlayerInTheQuiz) {
  countToday(session(), escortsOfTheDay, 2);
  for (const i64 begun : {firstQuestion, townQuestion}) {
    at(begun);
    answer(1);
    send<c2s::join_quiz>();
    the<ViewManager>().close("FestivalType20_1");
    the<YaBiaoController>().start(1);
    step(1);
    EXPECT_FALSE(the<ViewManager>().isOpened("FestivalType20_1")) << "the panel would cover the way of the escort";
    for (int seconds = 0; seconds < 60 && Escort(myself()).cart; ++seconds) step(1);
    ASSERT_FALSE(Escort(myself()).cart);
    EXPECT_FALSE(huntsAgain()) << begun;
    countToday(session(), escortsOfTheDay, -1);  // so that the next escort is again the last one of the day
  }
}
/// After a restart of the server, the question's countdown must not stand at 0 for the rest of the evening.
TEST_F(Quiz, townQuizGoesOnAfterARestartOfTheServer) {
  at(townLobby);
  send<c2s::join_quiz>();
  step(0.2);
  playOn(*this, 20261223'193105);
  step(2);
  EXPECT_EQ(text("CityQuizView", "lab_number"), "第1/12题") << "the first question has come meanwhile";
  playOn(*this, 20261225'193105);
  step(2);
  EXPECT_FALSE(the<ViewManager>().isOpened("CityQuizView")) << "two days later the player hasn't joined the quiz yet";
}
/// Nobody may be paid once the right answer has been shown. Otherwise players could leave and join again to be paid each time.
TEST_F(Quiz, townQuizPaysNobodyForAShownAnswer) {
  World(session()).enterMap(mainTown, CityQuiz::places[0]);
  step(1);
  const i64 before = myself().owned(YuanBao);
  for (int times = 0; times < 20; ++times) {
    at(townAnswer);
    send<c2s::join_quiz>();
    step(1.1);
    send<c2s::leave_city_quiz>();
    step(0.1);
    ASSERT_EQ(myself().owned(YuanBao), before) << times;
  }
}
TEST_F(Quiz, paysPlayersAfterTheirReturn) { EXPECT_EQ(prizeForLeavingAfter(13), 20); }
TEST_F(Quiz, othersOvertakeAnAbsentPlayer) { EXPECT_EQ(prizeForLeavingAfter(1), 0); }
TEST_F(Quiz, countsAnAnswerGivenBeforeABreak) {
  at(firstQuestion);
  answer(rightPlace());
  playOn(*this, 20261223'190140);  // when the answer has been shown, but the second question hasn't come yet
  step(2);
  EXPECT_EQ(the<TopicController>().get_sync_ans_aty_score_data(), 10);
}
/// If the mark at the chosen answer were missing after a walk to another map, players would think that their answer is lost, and guess
/// again.
TEST_F(Quiz, chosenAnswerStaysMarkedAfterAWalk) {
  at(firstQuestion);
  click("FestivalType20_1", "lab_answer2");
  World(session()).enterMap(101);
  step(0.5);
  EXPECT_FALSE(isOpen("FestivalType20_1"));
  World(session()).enterMap(mainTown);
  step(0.5);
  EXPECT_TRUE(widget("FestivalType20_1", "isSelect2").visible);
}
TEST_F(Quiz, repeatedQuestionKeepsTheAnswer) {
  const s2c::festival_question_info third{.question = 5, .ans_order = {1, 2}, .question_order = 3};
  server(third);
  server(s2c::festival_sync_ans_aty_ans{.self_ans = 2, .right_ans = 1});
  server(third);
  EXPECT_EQ(quiz.get_festival_ans_data().right_ans, 1);
  server(s2c::festival_question_info{.question = 6, .ans_order = {1, 2}, .question_order = 4});
  EXPECT_EQ(quiz.get_festival_ans_data().right_ans, 0);
}
TEST_F(Quiz, rankingHasEmptyPlacesAndPlayersWithoutRank) {
  server(s2c::answer_aty_rank{.ids = {7, 8}, .scores = {30}, .names = {"甲", "<b>"}});
  the<ViewManager>().open("TopicRank");
  EXPECT_EQ(text("TopicRank", "rankList.1.playerScore"), "<font align = center color = #c59a31>0</font>");
  EXPECT_EQ(text("TopicRank", "rankList.2.playerName"), "<font align = center color = #c45ee0>虚位以待</font>");
  EXPECT_EQ(text("TopicRank", "myItem.rankLab"), "无");
  EXPECT_FALSE(widget("TopicRank", "myItem.award1").visible);
}

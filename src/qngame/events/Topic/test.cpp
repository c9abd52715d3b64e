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
  Quiz() {
    at(120000);
    login(Warrior, 300);
    World(session()).enterMap(mainTown);
    step(0.2);
  }
  void at(i64 hhmmss) {
    getServer().calendar.set(20261223'000000 + hhmmss);
    getServer().sendCalendar();
    step(1.1);
  }
  void answer(i64 place) {
    send<c2s::exec_festival_event>(1, 20, place);
    step(0.1);
  }
  bool huntsAgain() {
    step(4);
    return the<MainPlayData>().mapId != mainTown && !the<AIController>().isNoAI();
  }
  TopicController& quiz = the<TopicController>();
  i64 rightPlace() {
    const auto& order = quiz.get_festival_question_data().ans_order;
    return std::ranges::find(order, 1) - order.begin() + 1;
  }
  /// The prize for a player who gives that many right answers, closes the game, and comes back after the quiz.
  i64 prizeForLeavingAfter(i64 answers) {
    at(190000);
    for (i64 asked = 0; asked < answers; step(5)) {
      const i64 now = quiz.get_festival_question_data().question_order;
      if (std::exchange(asked, now) != now) answer(rightPlace());
    }
    step(35);
    const i64 before = Belongings(session()).count(60161002);
    playOn(*this, 20261223'191600);
    step(2);
    return Belongings(session()).count(60161002) - before;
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
  login(Warrior, 12);
  World(session()).enterMap(mainTown);
  at(190110);
  EXPECT_GT(the<TopicController>().get_festival_question_data().question_order, 0);
  EXPECT_FALSE(isOpen("FestivalType20_1"));
  at(191501);
  EXPECT_FALSE(isOpen("TopicResultBaseView"));
}

TEST_F(Quiz, runsFromTheFirstQuestionToThePrizes) {
  EXPECT_FALSE(ask(Ask::getActIsOpen{TopicConst::quiz}));
  at(190030);
  EXPECT_TRUE(ask(Ask::getActIsOpen{TopicConst::quiz}));
  EXPECT_EQ(quiz.get_festival_question_data().question_order, 0);
  at(190101);
  EXPECT_EQ(quiz.get_festival_question_data().question_order, 1);
  EXPECT_TRUE(the<ViewManager>().isOpened("FestivalType20_1"));
  answer(rightPlace() % 4 + 1);
  answer(rightPlace());  // the player changes the answer
  at(190130);
  EXPECT_EQ(quiz.get_festival_ans_data().right_ans, rightPlace());
  EXPECT_EQ(quiz.get_sync_ans_aty_score_data(), 10);
  EXPECT_EQ(quiz.getMyRank(), 1);
  answer(1);
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"现在不能答题"});
  at(190145);
  EXPECT_EQ(quiz.get_festival_question_data().question_order, 2);
  EXPECT_EQ(quiz.get_festival_ans_data().right_ans, 0);
  const i64 before = Belongings(session()).count(60161002);
  at(191501);
  EXPECT_FALSE(ask(Ask::getActIsOpen{TopicConst::quiz}));
  EXPECT_TRUE(the<ViewManager>().isOpened("TopicResultView"));
  EXPECT_EQ(text("TopicResultView", "myRank"), "第1名");
  EXPECT_TRUE(huntsAgain());
  EXPECT_EQ(Belongings(session()).count(60161002), before + 50);
  click("TopicResultView", "btnRank");
  EXPECT_EQ(text("TopicRank", "rankList.0.playerScore"), "<font align = center color = #ff002a>10</font>");
}
/// The riddles were once the same each evening, so players knew the answers from the day before.
TEST_F(Quiz, hasNewRiddlesEachEvening) {
  std::set<i64> asked;
  constexpr i64 evenings[] = {20261223'190030, 20261224'190030, 20261225'190030}, looked = 5;
  for (const i64 evening : evenings) {
    playOn(*this, evening);
    for (i64 number = 1; number <= looked; ++number) {
      step(number == 1 ? 31 : 39);
      asked.insert(the<TopicController>().get_festival_question_data().question);
    }
  }
  EXPECT_EQ(std::ssize(asked), looked * std::ssize(evenings));
}
TEST_F(Quiz, showsItsResultEvenAfterWrongAnswers) {
  at(190101);
  answer(rightPlace() % 4 + 1);
  at(190130);
  at(190145);
  at(191501);
  EXPECT_EQ(quiz.get_sync_ans_aty_score_data(), 0);
  EXPECT_TRUE(isOpen("TopicResultBaseView"));
}
TEST_F(Quiz, showsNoResultWithoutAnyAnswer) {
  at(190101);
  EXPECT_TRUE(the<ViewManager>().isOpened("FestivalType20_1"));
  at(191501);
  EXPECT_FALSE(ask(Ask::getActIsOpen{TopicConst::quiz}));
  EXPECT_FALSE(the<ViewManager>().isOpened("TopicResultBaseView"));
}
TEST_F(Quiz, hidesTheAnswerToAnUnseenQuestion) {
  at(190130);
  EXPECT_EQ(quiz.get_festival_ans_data().right_ans, 0);
  at(190145);
  EXPECT_EQ(quiz.get_festival_question_data().question_order, 2);
  at(190210);
  EXPECT_GT(quiz.get_festival_ans_data().right_ans, 0);
  restart();
  login();
  EXPECT_EQ(the<TopicController>().get_festival_ans_data().right_ans, 0);
}
/// Players in the town's quiz are paid if they stand at the right answer when it is shown. A touch on an answer leads to its place.
TEST_F(Quiz, townQuizPaysForTheRightPlace) {
  constexpr i64 schoolmaster = 10334;
  const auto press = [this] {
    dispatch(Event::NPCClicked{schoolmaster});
    widget("activityPopupView", "items").children.back()->child("btnEnter").clicked();
    step(0.2);
  };
  const auto tells = [this](std::string_view words) { return text("CityQuizView", "lab_state").find(words) != std::string::npos; };
  at(193030);
  press();
  ASSERT_TRUE(the<ViewManager>().isOpened("CityQuizView"));
  EXPECT_FALSE(widget("CityQuizView", "btnAnswer_1").visible);
  at(193101);
  const auto right = [&] {
    for (i64 place = 1; place <= 4; ++place)
      for (auto& row : table<CityQuizData>().all())
        if (text("CityQuizView", ::text("btnAnswer_%s", place)).substr(3) == row.right &&
            text("CityQuizView", "lab_question") == row.question)
          return place;
    return i64(0);
  }();
  ASSERT_TRUE(right);
  const i64 before = myself().owned(YuanBao);
  click("CityQuizView", ::text("btnAnswer_%s", right));
  step(30);
  EXPECT_TRUE(tells("正确答案")) << text("CityQuizView", "lab_state");
  EXPECT_TRUE(tells("已答对1题"));
  EXPECT_GT(myself().owned(YuanBao), before);
  click("CityQuizView", "closeBtn");  // leaves the quiz
  step(45);
  EXPECT_FALSE(the<ViewManager>().isOpened("CityQuizView"));
  press();
  EXPECT_TRUE(the<ViewManager>().isOpened("CityQuizView"));
  at(194001);
  EXPECT_FALSE(the<ViewManager>().isOpened("CityQuizView"));
  EXPECT_NE(text("TextResultView", "area.lab").find("答对了0题"), std::string::npos)
      << "a player who leaves the quiz and joins it again begins with 0";
  EXPECT_TRUE(huntsAgain());
  step(61);
  EXPECT_FALSE(the<ViewManager>().isOpened("TextResultView")) << "while it is open, the next event can't call the player";
}
/// The town's quiz once had the same twelve questions on all four evenings of a week.
TEST_F(Quiz, townQuizRepeatsNoQuestionInAWeek) {
  std::set<std::string> asked;
  constexpr i64 evenings[] = {20261228'193030, 20261230'193030, 20270101'193030, 20270103'193030};
  for (const i64 evening : evenings) {
    playOn(*this, evening);
    send<c2s::join_quiz>();
    for (i64 number = 1; number <= CityQuiz::questions; ++number) {
      step(number == 1 ? 31 : 40);
      asked.insert(text("CityQuizView", "lab_question"));
    }
  }
  EXPECT_EQ(std::ssize(asked), CityQuiz::questions * std::ssize(evenings));
}
TEST_F(Quiz, popupsDontCoverTheTownQuiz) {
  at(193030);
  send<c2s::join_quiz>();
  step(0.2);
  ASSERT_TRUE(the<ViewManager>().isOpened("CityQuizView"));
  the<ViewManager>().open("guide_recommend_guild");
  step(5);
  EXPECT_FALSE(isOpen("guide_recommend_guild"));
  click("CityQuizView", "closeBtn");
  step(5);
  EXPECT_TRUE(isOpen("guide_recommend_guild"));
}
/// Players who left the quiz to fight a boss once still counted as taking part. After the fight, they stood idle until the quiz was over.
TEST_F(Quiz, playersWhoFightElsewhereLeaveTheQuiz) {
  at(193030);
  send<c2s::join_quiz>();
  step(0.2);
  EXPECT_TRUE(::ask(Ask::isInQuiz{}));
  World(session()).enterField();
  step(0.5);
  EXPECT_FALSE(::ask(Ask::isInQuiz{}));
  at(193110);
  EXPECT_FALSE(the<ViewManager>().isOpened("CityQuizView")) << "a question would cover the way out of a dungeon";
  World(session()).enterMap(mainTown);
  step(2);
  EXPECT_TRUE(the<ViewManager>().isOpened("CityQuizView"));
}
/// Players whose last escort of the day ended between two questions were once sent hunting, away from the quiz.
TEST_F(Quiz, lastEscortOfTheDayKeepsThePlayerInTheQuiz) {
  countToday(session(), escortsOfTheDay, 2);
  for (const i64 begun : {190101, 193101}) {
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
    countToday(session(), escortsOfTheDay, -1);
  }
}
/// After a restart of the server, the question's countdown once stood at 0 for the rest of the evening.
TEST_F(Quiz, townQuizGoesOnAfterARestartOfTheServer) {
  at(193030);
  send<c2s::join_quiz>();
  step(0.2);
  playOn(*this, 20261223'193105);
  step(2);
  EXPECT_EQ(text("CityQuizView", "lab_number"), "第1/12题");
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
    at(193130);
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
  at(190101);
  answer(rightPlace());
  playOn(*this, 20261223'190140);
  step(2);
  EXPECT_EQ(the<TopicController>().get_sync_ans_aty_score_data(), 10);
}
/// After a walk to another map, the mark at the chosen answer once was missing. Players thought that their answer was lost, and guessed
/// again.
TEST_F(Quiz, chosenAnswerStaysMarkedAfterAWalk) {
  at(190101);
  click("FestivalType20_1", "lab_answer2");
  World(session()).enterMap(101);
  step(0.5);
  EXPECT_FALSE(isOpen("FestivalType20_1"));
  World(session()).enterMap(mainTown);
  step(0.5);
  EXPECT_TRUE(widget("FestivalType20_1", "isSelect2").visible);
}
TEST_F(Quiz, repeatedQuestionKeepsTheAnswer) {
  server(s2c::festival_question_info{5, {1, 2}, 0, 3});
  server(s2c::festival_sync_ans_aty_ans{2, 1, 0});
  server(s2c::festival_question_info{5, {1, 2}, 0, 3});
  EXPECT_EQ(quiz.get_festival_ans_data().right_ans, 1);
  server(s2c::festival_question_info{6, {1, 2}, 0, 4});
  EXPECT_EQ(quiz.get_festival_ans_data().right_ans, 0);
}
TEST_F(Quiz, rankingHasEmptyPlacesAndPlayersWithoutRank) {
  server(s2c::answer_aty_rank{{7, 8}, {30}, {"甲", "<b>"}});
  the<ViewManager>().open("TopicRank");
  EXPECT_EQ(text("TopicRank", "rankList.1.playerScore"), "<font align = center color = #c59a31>0</font>");
  EXPECT_EQ(text("TopicRank", "rankList.2.playerName"), "<font align = center color = #c45ee0>虚位以待</font>");
  EXPECT_EQ(text("TopicRank", "myItem.rankLab"), "无");
  EXPECT_FALSE(widget("TopicRank", "myItem.award1").visible);
}

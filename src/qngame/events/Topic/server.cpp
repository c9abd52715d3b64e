#include "qngame/events/ActManager/server.h"
#include "core/data/time.h"
#include "localserver/additions.h"
#include "localserver/belongings.h"
#include "localserver/goals.h"
#include "localserver/rivals.h"
#include "localserver/serverplayer.h"
#include "localserver/world.h"
#include "qngame/events/Festival/FestivalController.h"
#include "qngame/events/Topic/TopicController.h"
#include "qngame/events/Topic/server.h"
#include "qngame/shared/character/globalMessages.h"

/// The quiz on the evenings of a festival: one question after the other for about a quarter of an hour.
namespace {
constexpr i64 quizPage = 20;

struct Riddle {
  std::string question;
  std::vector<std::string> answer;  // the right one comes first; players see them in another order
};
/// The quiz of one evening: its hours, and the riddles from which its questions are taken.
struct Evening : QuizHours {
  const std::map<i64, Riddle>* bank;  // by their numbers; at least one
};
/// This evening's quiz, if a festival holds one.
std::optional<Evening> eveningOf(const PlayerFacts& player) {
  const double now = player.now();
  for (auto& festival : player.festivals()) {
    const i64 stage = player.shared(SystemType(SYSTEMDATA_TYPE_FESTIVAL_STAGE + festival.id))[quizPage];
    if (!stage || now < festival.begin || now >= festival.end) continue;
    for (auto& conf : getFestivalTable(festival.id)["modules"].list())
      if (conf["type"].number(0) == quizPage) {
        const auto& bank = literal<std::map<i64, Riddle>>(conf["dm_conf"][stage]);
        if (bank.empty()) return {};
        return Evening{{.questions = conf["dm_max_num"].number(),
                        .start = Time::getTimeStampByStr(conf["dm_time"][1].text(), now),
                        .end = Time::getTimeStampByStr(conf["dm_time"][2].text(), now)},
                       &bank};
      }
  }
  return {};
}

struct Quiz {
  i64 second = 0;     // when runQuiz() last ran
  i64 day = 0;        // the day of the quiz
  bool runs = false;  // whether the player has been sent the beginning of the quiz
  s2c::festival_question_info question;
  s2c::festival_sync_ans_aty_ans answer;
  i64 right = 0;     // the place of the right answer
  i64 answered = 0;  // how many questions the player has answered
  i64 score = 0;
  QuizHours hours{};
  i64 asked = 0;  // how many questions were asked, even while the player was away
};

const Kept<Quiz> kept{"EveningQuiz"};

constexpr i64 points = 10;  // for each right answer
struct Standing {
  i64 id, score;
  std::string name;
};
std::vector<Standing> standingsOf(Session& s, const Quiz& quiz) {
  constexpr i64 others = 12;
  std::vector<Standing> all;
  if (quiz.answered) all.push_back({s.character.id, quiz.score, s.character.name});
  for (i64 order = 1; order <= others; ++order) {
    const auto rival = rivalAt(order);
    const i64 percentRight = 95 - 7 * order;  // from 88 down to 11
    all.push_back({rival.id, points * (quiz.asked * percentRight / 100), rival.name});
  }
  std::ranges::stable_sort(all, std::greater(), &Standing::score);
  return all;
}
void sendRanks(Session& s, const Quiz& quiz) {
  constexpr size_t shown = 10;
  s2c::answer_aty_rank rank;
  for (auto& [id, score, name] : standingsOf(s, quiz))
    if (rank.ids.size() < shown) {
      rank.ids.push_back(id);
      rank.scores.push_back(score);
      rank.names.push_back(name);
    }
  s.send(rank);
  s.send(s2c::sync_ans_aty_score{quiz.score});
}
void askQuestion(Session& s, Quiz& quiz, const Evening& evening, i64 number) {
  const i64 askedBefore = Time::dayNumber(s.server.calendar.now()) * evening.questions;  // each evening has the next questions
  const auto& [riddle, words] = *std::next(evening.bank->begin(), (askedBefore + number) % std::ssize(*evening.bank));
  const List order = rotateAnswers(words.answer.size());
  quiz.right = rightPlaceOf(order);
  quiz.question = {.question = riddle, .ans_order = order, .time = i64(evening.timeOfAnswer(number)), .question_order = number};
  quiz.asked = number;
  quiz.answer = {};
  s.send(quiz.question);
}
void judge(Session& s, Quiz& quiz, const Evening& evening) {
  if (quiz.answer.self_ans) ++quiz.answered;
  if (quiz.answer.self_ans == quiz.right) {
    quiz.score += points;
    countGoal(s, RightAnswers);
  }
  quiz.answer.right_ans = quiz.right;
  quiz.answer.time = i64(evening.beginOf(quiz.question.question_order + 1));
  s.send(quiz.answer);
  sendRanks(s, quiz);
}
void sendAll(Session& s, const Quiz& quiz) {
  if (quiz.question.question_order) {
    s.send(quiz.question);
    s.send(quiz.answer);
  }
  sendRanks(s, quiz);
  s.send(s2c::activity_status{TopicConst::quiz, true});
}
void begin(Session& s, Quiz& quiz, const Evening& evening, i64 today) {
  const bool isNewEvening = quiz.day != today;
  // `second` is kept, so that runQuiz() doesn't run twice in this second
  if (isNewEvening) quiz = {.second = quiz.second, .day = today, .hours = evening};
  quiz.runs = true;
  sendAll(s, quiz);
}
void end(Session& s, Quiz& quiz) {
  quiz.runs = false;
  s.send(s2c::activity_status{TopicConst::quiz, false});
  if (!quiz.answered) return;  // the player hasn't taken part
  const auto all = standingsOf(s, quiz);
  const i64 rank = std::ranges::find(all, s.character.id, &Standing::id) - all.begin() + 1;
  if (const auto award = table<TopicRankAward>().find(rank)) giveAwards(s, award->item_types, award->item_nums);
  World(s).leaveTown();  // back to where the player hunted before the quiz
}
/// Runs once a second: begins and ends the quiz, asks its questions and shows their answers.
void runQuiz(Session& s) {
  auto& quiz = s.character.part<Quiz>();
  const double now = s.server.calendar.now();
  const i64 second = i64(now);
  if (quiz.second == second) return;
  quiz.second = second;
  const ServerPlayer player(s);
  const auto evening = eveningOf(player);
  const bool runs = evening && now >= evening->start && now < evening->end;
  if (quiz.runs && (!runs || quiz.day != player.today())) end(s, quiz);
  if (runs && !quiz.runs) begin(s, quiz, *evening, player.today());
  if (!runs) return;
  const bool isAnswerDue = quiz.question.question_order && !quiz.answer.right_ans && now >= double(quiz.question.time);
  if (isAnswerDue) judge(s, quiz, *evening);
  const i64 number = evening->numberAt(now);
  if (number != quiz.question.question_order && now < evening->timeOfAnswer(number)) askQuestion(s, quiz, *evening, number);
}
const OnTick hours{OnTick::Features, runQuiz};
/// The player takes part in the quiz once they have answered one of its questions.
const TownEvent takesPart{[](Session& s) {
  const auto& quiz = s.character.part<Quiz>();
  return quiz.runs && (quiz.answered || quiz.answer.self_ans);
}};
/// If a player comes back during the quiz, they go on with it. If it has ended meanwhile, runQuiz() soon gives them the prize. A question
/// that they didn't answer is over once its right answer was shown.
const OnEnter back{OnEnter::OnMap, [](Session& s) {
                     auto& quiz = s.character.part<Quiz>();
                     const bool isMissed = !quiz.answer.self_ans && s.server.calendar.now() >= double(quiz.question.time);
                     if (isMissed) {
                       quiz.question = {};
                       quiz.answer = {};
                     }
                     if (!quiz.runs) return;
                     quiz.asked = quiz.hours.numberAt(s.server.calendar.now());
                     sendAll(s, quiz);
                   }};

/// Players can change their answer until the right one is shown.
Can choose(ActDesk desk, i64 place, const std::string&) {
  auto& quiz = desk.session.character.part<Quiz>();
  if (!quiz.runs || !quiz.question.question_order || quiz.answer.right_ans) return "现在不能答题";
  if (place > std::ssize(quiz.question.ans_order)) return "没有这个答案";
  quiz.answer.self_ans = place;
  desk.session.send(quiz.answer);
  return {};
}
const ActServer page{{"FestivalType20"}, {.answers = {{i64(1), choose}, {i64(2), choose}, {i64(3), choose}, {i64(4), choose}}}};
}  // namespace

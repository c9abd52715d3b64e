#include "core/data/time.h"
#include "localserver/activities.h"
#include "localserver/additions.h"
#include "localserver/belongings.h"
#include "localserver/goals.h"
#include "localserver/growth.h"
#include "localserver/world.h"
#include "qngame/events/Topic/CityQuiz.h"
#include "qngame/events/Topic/messages.h"
#include "qngame/events/Topic/server.h"
#include "qngame/shared/world/ActivityData.h"
#include "qngame/shared/world/MainTown.h"
#include "qngame/world/NpcView/messages.h"

/// The quiz in the town. Players who stand in the place of the right answer when it is shown are paid: the longer they have stood there,
/// the more.
namespace {
struct Pupil {
  bool joined = false;
  i64 second = 0;         // when runQuiz() last ran
  i64 place = 0;          // the answer at whose place the player stands; 0: none
  i64 right = 0;          // the place of the right answer
  double since = 0;       // when the player came to the place where they stand
  bool isInTown = false;  // the question is shown only in the town
  s2c::city_quiz told;    // what the client was last sent
};
const Kept<Pupil> kept{"TownQuiz"};

QuizHours hoursOf(double now) {
  const auto events = table<ActivityShowData>().group(Activity_Type_Limit);
  const auto event = std::ranges::find(events, CityQuiz::activity, &ActivityShowData::liveness_id);
  if (event == events.end()) throw TableError(text("ActivityShowData has no activity %s, the quiz in the town", CityQuiz::activity));
  const auto moment = [midnight = Time::getZoreTime(now)](i64 hhmmss) { return midnight + Time::secondsOf(hhmmss); };
  return {CityQuiz::questions, moment(event->time_start), moment(event->time_end)};
}
/// How many questions were asked before today. The quiz takes place on Monday, Wednesday, Friday and Sunday, each time with the next
/// questions.
i64 questionsBefore(double now) {
  const i64 weekday = Time::getweekday(now);
  const i64 week = (Time::dayNumber(now) - weekday) / 7;
  constexpr i64 eveningsAWeek = 4;
  const i64 eveningsBefore = week * eveningsAWeek + weekday / 2;  // weekday: Monday 1 to Sunday 7
  return eveningsBefore * CityQuiz::questions;
}
/// Sends the question with that number. Number 0 only announces when the first question comes.
void askQuestion(Session& s, Pupil& pupil, const QuizHours& hours, i64 number) {
  pupil.told = {.number = number, .until = i64(number ? hours.timeOfAnswer(number) : hours.beginOf(1)), .score = pupil.told.score};
  if (number) {
    const auto all = table<CityQuizData>().all();
    pupil.told.question = all[size_t(questionsBefore(s.server.calendar.now()) + number - 1) % all.size()].id;
    pupil.told.order = rotateAnswers(std::size(CityQuiz::places));
    pupil.right = rightPlaceOf(pupil.told.order);
  }
  s.send(pupil.told);
}
void judge(Session& s, Pupil& pupil, const QuizHours& hours) {
  const i64 number = pupil.told.number;
  pupil.told.right = pupil.right;
  pupil.told.until = i64(number < hours.questions ? hours.beginOf(number + 1) : hours.end);
  // for how many seconds the player has stood there; below 0: they came when the answer was already due
  const i64 early = i64(hours.timeOfAnswer(number) - std::max(pupil.since, hours.beginOf(number)));
  if (pupil.place == pupil.right && early >= 0) {  // each second that they were early brings more
    // Players who answer all questions early get at least as much experience and yuanbao as if they had hunted during the ten minutes of
    // the quiz, and badges as well. This holds from the first week on.
    const i64 parts = 10 + early;
    Belongings own(s);
    own.give(Badge, 50 * parts);
    own.give(TASK_PRIZE_TYPE_EXP, expPerKill(s) * parts / 3);
    own.give(YuanBao, 100 * parts);
    ++pupil.told.score;
    countGoal(s, RightAnswers);
  }
  s.send(pupil.told);
}
/// The quiz is over: shows the score, and leads the player back to where they came from.
void dismiss(Session& s, Pupil& pupil) {
  const i64 score = pupil.told.score;
  pupil = {};
  s.send(s2c::city_quiz{.score = score});
  World(s).leaveTown();
}
/// Notes at the place of which answer the player stands, and since when.
void notePlace(Pupil& pupil, i64 place, double now) {
  if (pupil.place == place) return;
  pupil.place = place;
  pupil.since = now;
}
/// Runs once a second while the player takes part: asks the questions and shows their answers.
void runQuiz(Session& s) {
  auto& pupil = s.character.part<Pupil>();
  const double now = s.server.calendar.now();
  const i64 second = i64(now);
  if (!pupil.joined || pupil.second == second) return;
  pupil.second = second;
  if (!isHeld(s, CityQuiz::activity)) return dismiss(s, pupil);
  const World world(s);
  const bool isInTown = world.getMap() == mainTown;
  notePlace(pupil, isInTown ? CityQuiz::placeOf(world.getCell()) : 0, now);

  const QuizHours hours = hoursOf(now);
  const i64 number = hours.numberAt(now);
  const bool isNewQuestion = number != pupil.told.number;
  if (isNewQuestion) return askQuestion(s, pupil, hours, number);
  const bool wasInTown = std::exchange(pupil.isInTown, isInTown);
  const bool isAnswerDue = number && !pupil.told.right && now >= hours.timeOfAnswer(number);
  if (isAnswerDue) return judge(s, pupil, hours);
  if (isInTown && !wasInTown) s.send(pupil.told);  // shows the question again to a player who has come back
}
const OnTick seconds{OnTick::Features, runQuiz};
const TownEvent lesson{[](Session& s) { return s.character.part<Pupil>().joined; }};
/// If a player comes back on the same evening, they go on with the quiz.
const OnEnter back{OnEnter::Features, [](Session& s) {
                     auto& pupil = s.character.part<Pupil>();
                     if (double(pupil.told.until) < hoursOf(s.server.calendar.now()).start) pupil = {};
                     pupil.isInTown = false;
                   }};
const Answer<c2s::leave_city_quiz> leave{[](Session& s, const c2s::leave_city_quiz&) { s.character.part<Pupil>() = {}; }};
const Answer<c2s::join_quiz> join{[](Session& s, const c2s::join_quiz&) {
  if (!isHeld(s, CityQuiz::activity)) return s.refuse("活动未开启");
  auto& pupil = s.character.part<Pupil>();
  if (World(s).getMap() != mainTown) World(s).enterMap(mainTown, CityQuiz::schoolmaster);
  if (pupil.joined) return s.send(pupil.told);
  pupil.joined = true;
  const QuizHours hours = hoursOf(s.server.calendar.now());
  askQuestion(s, pupil, hours, hours.numberAt(s.server.calendar.now()));
}};
}  // namespace

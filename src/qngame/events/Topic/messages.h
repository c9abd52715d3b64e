#pragma once
#include "core/net/message.h"

/// The quiz on the evenings of a festival. Answers are named by the place where they are shown, from 1.
namespace s2c {
struct festival_question_info {
  static constexpr MsgId id{10280};
  i64 question = 0;        // the question's number in the festival's table
  List ans_order{};        // for each place, the number of the answer there
  i64 time = 0;            // when the right answer is shown
  i64 question_order = 0;  // the question's number this evening; 0: no question yet
};
struct festival_sync_ans_aty_ans {
  static constexpr MsgId id{10281};
  i64 self_ans = 0;   // the player's answer; 0: none
  i64 right_ans = 0;  // the right answer; 0 until it is shown
  i64 time = 0;       // when the next question comes
};
struct answer_aty_rank {  // the best players, in order
  List ids{}, scores{};
  std::vector<Written> names{};
};
struct sync_ans_aty_score {
  i64 score;
};
struct city_quiz {  // a question of the quiz in the town, which is independent of festivals
  i64 number = 0;   // the question's number today; 0: before the first one
  i64 question = 0;
  List order{};   // for each place, the number of the answer there
  i64 until = 0;  // when the right answer is shown or the next question comes; 0: the quiz is over
  i64 right = 0;  // the place of the right answer; 0: not shown yet
  i64 score = 0;  // how many answers were right so far
};
}  // namespace s2c

namespace Event {
struct QuizChange {};  // a new question or an answer has arrived
struct QuizRankChange {};
}  // namespace Event

namespace c2s {
struct leave_city_quiz {};
}  // namespace c2s

namespace Open {
struct CityQuizView {
  s2c::city_quiz quiz{};
};
}  // namespace Open

namespace TopicConst {
constexpr i64 quiz = 21;  // the activity's number; it takes place in the main town
}  // namespace TopicConst

#pragma once
#include "core/net/message.h"

/// The quiz of a festival evening. Answers are named by the place at which they are shown, from 1.
namespace s2c {
struct festival_question_info {
  static constexpr MsgId id{10280};
  i64 question = 0;        // its number in the festival's table
  List ans_order{};        // which of its answers stands at each place
  i64 time = 0;            // when the right answer is told
  i64 question_order = 0;  // which question of the evening it is, 0: none yet
};
struct festival_sync_ans_aty_ans {
  static constexpr MsgId id{10281};
  i64 self_ans = 0, right_ans = 0;  // 0: not chosen, not told yet
  i64 time = 0;                     // when the next question comes
};
struct answer_aty_rank {  // the best players, the first one first
  List ids{}, scores{};
  std::vector<Written> names{};
};
struct sync_ans_aty_score {
  i64 score;
};
struct city_quiz {  // a question of the town's quiz, which has nothing to do with festivals
  i64 number = 0;   // which question of the day it is; 0: the first is still to come
  i64 question = 0;
  List order{};   // which of its answers stands at each place
  i64 until = 0;  // when the right one is told, or the next question comes; 0: the quiz is over
  i64 right = 0;  // the place of the right answer; 0: not told yet
  i64 score = 0;  // right answers so far
};
}  // namespace s2c

namespace Event {
struct QuizChange {};  // another question, an answer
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
constexpr i64 quiz = 21;  // the activity, held in the main town
}  // namespace TopicConst

#pragma once
#include <numeric>

#include "base/chance.h"

/// The times of a quiz: its questions come one after the other, with a minute before the first and a minute after the last.
struct QuizHours {
  i64 questions;
  double start, end;

  static constexpr double lobby = 60;  // the seconds before the first question, and after the last
  double secondsEach() const { return (end - start - 2 * lobby) / double(questions); }
  double beginOf(i64 number) const { return start + lobby + double(number - 1) * secondsEach(); }
  double timeOfAnswer(i64 number) const { return beginOf(number) + secondsEach() * 0.6; }  // when the right answer is shown
  /// The number of the question at that moment; 0: none yet.
  i64 numberAt(double now) const {
    if (now < beginOf(1)) return 0;
    return std::min(questions, i64((now - beginOf(1)) / secondsEach()) + 1);
  }
};

/// Returns for each place which of `count` answers to show there. They keep their order, but begin with a random one. Answer 1 is the right
/// one.
inline List rotateAnswers(size_t count) {
  List order(count);
  std::iota(order.begin(), order.end(), 1);
  std::ranges::rotate(order, order.begin() + upTo(count) - 1);
  return order;
}
inline i64 rightPlaceOf(const List& order) { return std::ranges::find(order, 1) - order.begin() + 1; }

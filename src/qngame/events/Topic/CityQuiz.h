#pragma once
#include "core/data/config.h"
#include "core/path/mapgrid.h"

/// The quiz of the schoolmaster in the town. There is a place near him for each of four answers, and players have to stand on that of the
/// right one when it is told.
struct CityQuizData {
  i64 id;
  std::string_view question, right, wrong1, wrong2, wrong3;
  std::string_view answer(i64 number) const {  // number 1 is the right one; empty unless number is 1 to 4
    const std::array all{right, wrong1, wrong2, wrong3};
    return hasPlace(all, number) ? nth(all, number) : std::string_view();
  }
};
namespace CityQuiz {
constexpr i64 activity = 2, questions = 12;
constexpr MapCell schoolmaster{91, 32}, places[] = {{74, 32}, {84, 32}, {74, 37}, {84, 37}};
constexpr i64 reach = 2;  // cells from the middle of a place

/// The number of the place to which a cell belongs, from 1; 0: none.
inline i64 placeOf(MapCell at) {
  for (i64 i = 0; i < std::ssize(places); ++i)
    if (std::max(std::abs(at.x - places[i].x), std::abs(at.y - places[i].y)) <= reach) return i + 1;
  return 0;
}
}  // namespace CityQuiz

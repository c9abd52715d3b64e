#pragma once
#include "core/data/config.h"
#include "core/path/mapgrid.h"

/// The schoolmaster in the town holds a quiz. Each of the four answers has a place near him, and players must stand in the right one when
/// the time is up.
struct CityQuizData {
  i64 id;
  std::string_view question, right, wrong1, wrong2, wrong3;
  std::string_view answer(i64 number) const {  // answer 1 is the right one; returns an empty text for numbers other than 1 to 4
    const std::array all{right, wrong1, wrong2, wrong3};
    return hasPlace(all, number) ? nth(all, number) : std::string_view();
  }
};
namespace CityQuiz {
constexpr i64 activity = 2, questions = 12;
constexpr MapCell schoolmaster{91, 32}, places[] = {{74, 32}, {84, 32}, {74, 37}, {84, 37}};
constexpr i64 reach = 2;  // in cells from the middle of a place

/// The number of the place that contains the cell, from 1; 0 if none does.
inline i64 placeOf(MapCell at) {
  for (i64 i = 0; i < std::ssize(places); ++i)
    if (std::max(std::abs(at.x - places[i].x), std::abs(at.y - places[i].y)) <= reach) return i + 1;
  return 0;
}
}  // namespace CityQuiz

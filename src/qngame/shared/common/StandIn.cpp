#include "qngame/shared/common/StandIn.h"

#include "base/texts.h"
#include "core/data/config.h"

namespace {
struct StandIn {
  std::string_view words, pictures;
};

/// The grade of an item by its name: 三级红宝石, 经验丹(大), 五阶. 1 if the name says none.
i64 gradeOf(std::string_view name) {
  struct Size {
    std::string_view word;
    i64 grade;
  };
  // "(中" has no closing bracket, since some names have (中) and others (中品).
  static constexpr Size sizes[] = {{"(小)", 1}, {"(中", 4},    {"(大)", 7}, {"(高)", 8},
                                   {"(精)", 8}, {"(上品)", 8}, {"(极)", 9}, {"(豪)", 10}};
  for (auto& [word, grade] : sizes)
    if (name.find(word) != name.npos) return grade;
  constexpr i64 most = 20;
  for (i64 n = most; n > 1; --n) {  // the largest first: 十二级 also contains 二级
    const std::string number = toChineseNumber(n);
    for (auto& word : {number + "级", number + "阶", "(" + number + ")"})
      if (name.find(word) != name.npos) return n;
  }
  return 1;
}
}  // namespace

/// The end of a name says what kind of thing it is. So the word that ends last decides; of two words that end together, the longer one.
Painting standIn(std::string_view kind, std::string_view name, i64 variant) {
  const StandIn* best = nullptr;
  struct Match {
    size_t end = 0, length = 0;
    auto operator<=>(const Match&) const = default;
  } bestMatch;
  for (auto& row : table<StandIn>().group(kind)) {
    if (row.words.empty() && !best) best = &row;  // for names that contain none of the words
    for (auto word : split(row.words, " ")) {
      const size_t at = name.rfind(word);
      if (at == name.npos) continue;
      const Match match{at + word.size(), word.size()};
      if (match <= bestMatch) continue;
      best = &row;
      bestMatch = match;
    }
  }
  const auto pictures = best ? split(best->pictures, " ") : Parts();
  if (pictures.empty()) return {};
  std::string picture(pictures[size_t(std::abs(variant)) % pictures.size()]);
  if (picture.ends_with('+')) picture += text("%s", gradeOf(name));  // such a painting has a form for each grade
  return {std::move(picture)};
}

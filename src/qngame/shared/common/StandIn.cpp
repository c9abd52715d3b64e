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
Painting standIn(std::string_view of, std::string_view name, i64 turn) {
  const StandIn* best = nullptr;
  size_t ends = 0, length = 0;
  for (auto& row : table<StandIn>().group(of)) {
    if (row.words.empty() && !best) best = &row;
    for (auto word : split(row.words, " ")) {
      const size_t at = name.rfind(word), end = at + word.size();
      if (at != name.npos && (end > ends || (end == ends && word.size() > length))) {
        best = &row;
        ends = end;
        length = word.size();
      }
    }
  }
  const auto pictures = best ? split(best->pictures, " ") : Parts();
  if (pictures.empty()) return {};
  std::string picture(pictures[size_t(std::abs(turn)) % pictures.size()]);
  if (picture.ends_with('+')) picture += text("%s", gradeOf(name));
  return {std::move(picture)};
}

#include "qngame/shared/common/StandIn.h"

#include "base/texts.h"
#include "core/data/config.h"

namespace {
struct StandIn {
  std::string_view words, pictures;
};
}  // namespace

/// In these names the kind comes last: the word nearest to the end decides, of two the longer.
Painting standIn(std::string_view of, std::string_view name, i64 turn) {
  const StandIn* best = nullptr;
  size_t ends = 0, length = 0;
  for (auto& row : table<StandIn>().group(of)) {
    if (row.words.empty() && !best) best = &row;
    for (auto word : split(row.words, " ")) {
      const size_t at = name.rfind(word), end = at + word.size();
      if (at != name.npos && (end > ends || (end == ends && word.size() > length))) best = &row, ends = end, length = word.size();
    }
  }
  const auto pictures = best ? split(best->pictures, " ") : Parts();
  return pictures.empty() ? Painting{} : Painting{std::string(pictures[size_t(std::abs(turn)) % pictures.size()])};
}

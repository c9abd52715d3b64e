#include "core/path/celllines.h"

#include <bit>

using Word = std::uint64_t;  // 64 cells of a line, the first in the lowest bit

int CellLines::forward(int line, int from) const {
  // The free cells of a line beside this one that come right after a blocked cell.
  const auto opens = [](const Word* side) { return *side & ~(*side << 1 | side[-1] >> 63); };
  const Word* word = &words[index(line, from + 1)];
  Word ahead = ~Word(0) << ((from + 1) & 63);  // in the first word, only the cells behind `from` count
  for (;; ahead = ~Word(0), ++word) {
    const Word stops = (~*word | opens(word - stride) | opens(word + stride)) & ahead;
    if (stops) return int(word - &words[index(line, 0)]) * 64 + std::countr_zero(stops);
  }
}
int CellLines::backward(int line, int from) const {
  // The free cells of a line beside this one that lie right before a blocked cell.
  const auto opens = [](const Word* side) { return *side & ~(*side >> 1 | side[1] << 63); };
  const Word* word = &words[index(line, from - 1)];
  Word ahead = ~Word(0) >> (63 - ((from - 1) & 63));  // in the first word, only the cells before `from` count
  for (;; ahead = ~Word(0), --word) {
    const Word stops = (~*word | opens(word - stride) | opens(word + stride)) & ahead;
    if (stops) return int(word - &words[index(line, 0)]) * 64 + 63 - std::countl_zero(stops);
  }
}

#include "core/path/celllines.h"

#include <bit>

using Word = std::uint64_t;

int CellLines::forward(int line, int from) const {
  const auto opens = [](const Word* side) { return *side & ~(*side << 1 | side[-1] >> 63); };
  const Word* word = &words[index(line, from + 1)];
  for (Word ahead = ~Word(0) << ((from + 1) & 63);; ahead = ~Word(0), ++word) {
    const Word stops = (~*word | opens(word - stride) | opens(word + stride)) & ahead;
    if (stops) return int(word - &words[index(line, 0)]) * 64 + std::countr_zero(stops);
  }
}
int CellLines::backward(int line, int from) const {
  const auto opens = [](const Word* side) { return *side & ~(*side >> 1 | side[1] << 63); };
  const Word* word = &words[index(line, from - 1)];
  for (Word ahead = ~Word(0) >> (63 - ((from - 1) & 63));; ahead = ~Word(0), --word) {
    const Word stops = (~*word | opens(word - stride) | opens(word + stride)) & ahead;
    if (stops) return int(word - &words[index(line, 0)]) * 64 + 63 - std::countl_zero(stops);
  }
}

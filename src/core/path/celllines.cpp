#include "core/path/celllines.h"

#include <bit>

using Word = std::uint64_t;  // 64 cells of a line, the first in the lowest bit

/// The free cells whose previous cell on the line is blocked. A way that goes forward beside this line can turn to such a cell, but
/// couldn't turn to the line one cell earlier.
static Word freeAfterBlocked(const Word* cells) {
  const Word isPreviousFree = *cells << 1 | cells[-1] >> 63;  // each bit moves to the next cell
  return *cells & ~isPreviousFree;
}
/// The free cells whose next cell on the line is blocked. A way that goes backward beside this line can turn to such a cell, but couldn't
/// turn to the line one cell earlier.
static Word freeBeforeBlocked(const Word* cells) {
  const Word isNextFree = *cells >> 1 | cells[1] << 63;  // each bit moves to the previous cell
  return *cells & ~isNextFree;
}

int CellLines::stopAfter(int line, int from) const {
  const int first = from + 1;
  const Word* word = &words[index(line, first)];
  Word counted = ~Word(0) << (first & 63);  // in the first word, the cells before `first` don't count
  while (true) {
    const Word canTurn = freeAfterBlocked(word - stride) | freeAfterBlocked(word + stride);  // to a line beside
    const Word isBlocked = ~*word;
    const Word stops = (isBlocked | canTurn) & counted;
    if (stops) return int(word - &words[index(line, 0)]) * 64 + std::countr_zero(stops);
    ++word;  // the walk stops at the latest at the blocked cells around the grid
    counted = ~Word(0);
  }
}
int CellLines::stopBefore(int line, int from) const {
  const int first = from - 1;
  const Word* word = &words[index(line, first)];
  Word counted = ~Word(0) >> (63 - (first & 63));  // in the first word, the cells behind `first` don't count
  while (true) {
    const Word canTurn = freeBeforeBlocked(word - stride) | freeBeforeBlocked(word + stride);  // to a line beside
    const Word isBlocked = ~*word;
    const Word stops = (isBlocked | canTurn) & counted;
    if (stops) return int(word - &words[index(line, 0)]) * 64 + 63 - std::countl_zero(stops);
    --word;  // the walk stops at the latest at the blocked cells around the grid
    counted = ~Word(0);
  }
}

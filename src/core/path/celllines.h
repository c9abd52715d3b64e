#pragma once
#include "base/base.h"

/// The free cells of a grid, one bit each, line by line. Lines are the grid's rows, or its columns. Around them lie cells that aren't free.
class CellLines {
 public:
  CellLines() = default;
  CellLines(int lines, int length) : stride(size_t(length) / 64 + 3), words(size_t(lines + 2) * stride) {}
  void setFree(int line, int at) { words[index(line, at)] |= std::uint64_t(1) << (at & 63); }
  bool isFree(int line, int at) const { return words[index(line, at)] >> (at & 63) & 1; }  // also for cells right beside the grid

  /// The next cell on the line, after or before `from`, where a walk along it must stop: the cell is blocked, or the way can turn there to
  /// a side that was blocked until then.
  int stopAfter(int line, int from) const;
  int stopBefore(int line, int from) const;

 private:
  size_t index(int line, int at) const { return size_t(line + 1) * stride + size_t((at + 64) >> 6); }
  size_t stride = 0;
  std::vector<std::uint64_t> words;
};

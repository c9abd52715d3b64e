#pragma once
#include "core/data/config.h"

/// The row of a level. A newer server may send levels beyond the end of the client's table: they get the last row.
template <class T> Found<T> rowOfLevel(const Table<T>& rows, i64 level) {
  const auto row = rows.find(level);
  const auto all = rows.all();
  const bool isBeyondEnd = !row && level > 0 && !all.empty();
  return isBeyondEnd ? Found<T>(&all.back()) : row;
}
/// The row of a level in a group that has a row for each level from 1 on. Levels beyond the end get the last row here, too.
template <class T> Found<T> rowOfLevel(std::span<const T> rows, i64 level) {
  return level <= 0 || rows.empty() ? nullptr : &rows[size_t(std::min<i64>(level, std::ssize(rows)) - 1)];
}
/// The row of the next level; nothing if the level is the last.
template <class T> Found<T> rowAfter(std::span<const T> rows, i64 level) {
  return level < std::ssize(rows) ? &rows[size_t(std::max<i64>(level, 0))] : nullptr;
}

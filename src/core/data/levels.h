#pragma once
#include "core/data/config.h"

/// The row of a level. A newer server may send levels beyond the end of the client's table: they get the last row. A level that is missing
/// before the end has none.
template <class T> Found<T> rowOfLevel(const Table<T>& rows, i64 level) {
  const bool isBeyondEnd = level > 0 && level > rows.lastKey();
  return isBeyondEnd ? Found<T>(&rows.all().back()) : rows.find(level);
}
/// The row of a level in a group that has a row for each level from 1 on. Levels beyond the end get the last row here, too.
template <class T> Found<T> rowOfLevel(std::span<const T> rows, i64 level) {
  return level <= 0 || rows.empty() ? nullptr : &rows[size_t(std::min<i64>(level, std::ssize(rows)) - 1)];
}
/// The row of the next level; nothing if the level is the last.
template <class T> Found<T> rowAfter(std::span<const T> rows, i64 level) {
  return level < std::ssize(rows) ? &rows[size_t(std::max<i64>(level, 0))] : nullptr;
}

#pragma once
#include "core/data/sheet.h"

/// A level as the client's tables have it: one that only a newer server knows counts as the last.
template <class T> i64 knownLevel(const Table<T>& levels, i64 level) {
  const auto& rows = levels.rows.sheet.getRows();
  return rows.empty() ? level : std::min(level, rows.back().key);
}

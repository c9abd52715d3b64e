#pragma once
#include <gtest/gtest.h>

#include <set>

#include "core/data/config.h"

/// Rules for the game's tables. Each function returns the first few places that break its rule, or "".
namespace tablerules {
inline const Sheet& sheet(std::string_view name) { return the<ConfigManager>().sheet(name); }

inline void add(std::string& wrong, const std::string& what) {
  if (wrong.size() < 300) wrong += (wrong.empty() ? "" : "; ") + what;
}
/// The numbers in a cell. `type` is the column's type, as in the table's first line: 'i' for one number, 'l' for a list.
inline std::vector<i64> numbers(const Row& row, std::string_view column, char type) {
  const Cell cell = row[Column(column)];
  if (type == 'i') return {i64(cell)};
  const std::span<const i64> list = cell;
  return {list.begin(), list.end()};
}

/// Every id in `column` must be a key of the table `other`, except `exceptIds`. 0 and an empty cell are allowed.
struct Names {
  std::string_view table, column, other;
  std::set<i64> exceptIds = {};
};
inline std::string unknownIds(const Names& n) {
  std::string wrong;
  const Sheet& from = sheet(n.table);
  const Sheet& to = sheet(n.other);
  const char type = from.getColumns()[from.columnOf(Column(n.column))].type;
  for (const auto at : from.getRows())
    for (i64 id : numbers(Row(from, at), n.column, type))
      if (id && !to.group(id).count && !n.exceptIds.contains(id)) add(wrong, text("%s in row %s", id, at.key));
  return wrong;
}

/// The lists in these two columns belong together, so they must be equally long in every row.
struct Parallel {
  std::string_view table, one, other;
};
inline std::string unequalLists(const Parallel& p) {
  std::string wrong;
  const Sheet& s = sheet(p.table);
  for (const auto at : s.getRows()) {
    const Row row(s, at);
    if (numbers(row, p.one, 'l').size() != numbers(row, p.other, 'l').size()) add(wrong, std::to_string(at.key));
  }
  return wrong;
}

/// For each key from `first` to `last`, the same row must exist under key + shift. exceptRows: the keys of rows that may differ.
struct Copies {
  std::string_view table;
  i64 first, last, shift;
  std::set<std::string_view> exceptColumns = {};
  std::set<i64> exceptRows = {};
};
/// What the rows with that key hold besides it.
inline std::string cellsOf(const Sheet& s, i64 key, const std::set<std::string_view>& exceptColumns) {
  std::string cells;
  for (const Row row : Rows(s, s.group(key)))
    for (auto& column : std::span(s.getColumns()).subspan(1))
      if (!exceptColumns.contains(column.name)) cells += row[Column(column.name)].toText() + '\t';
  return cells;
}
inline std::string unlikeCopies(const Copies& c) {
  const Sheet& s = sheet(c.table);
  std::string wrong;
  size_t compared = 0;
  for (const auto at : s.getRows()) {
    if (at.key < c.first || at.key > c.last || c.exceptRows.contains(at.key)) continue;
    ++compared;
    const bool isLikeCopy = cellsOf(s, at.key, c.exceptColumns) == cellsOf(s, at.key + c.shift, c.exceptColumns);
    if (!isLikeCopy) add(wrong, std::to_string(at.key));
  }
  return compared ? wrong : "no rows there";
}
}  // namespace tablerules

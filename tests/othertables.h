#pragma once
#include "base/texts.h"
#include "platform/os/files.h"

/// Lets a file take the place of assets/config/NAME, as if the owner had brought another one: bringTable("Festival1.table", "..."). It must
/// come before the client reads that table.
inline void bringTable(std::string_view name, std::string_view content) {
  const auto folder = the<Files>().getWritablePath() / "other";
  std::filesystem::create_directories(folder / "config");
  Files::write(folder / "config" / name, content);
  the<Files>().addSearchPath(folder);
}
/// Returns the sheet with each cell below its header replaced by what rewrite(header, column, cell) returns.
template <class F> std::string rewriteCells(std::string_view sheet, F rewrite) {
  Parts header;
  std::string all;
  for (auto line : split2(sheet, "\n")) {
    if (line.empty() || line[0] == '#') continue;
    const auto cells = split2(line, "\t");
    for (size_t i = 0; i < cells.size(); ++i) {
      all += i ? "\t" : "";
      all += header.empty() ? std::string(cells[i]) : rewrite(header, i, cells[i]);
    }
    all += '\n';
    if (header.empty()) header = cells;
  }
  return all;
}
/// Brings the table as it is, but with other words in place of some. Returns whether the table has these words.
inline bool changeTable(std::string_view name, std::string_view from, std::string_view to) {
  std::string content = the<Files>().read(text("config/%s", name)).value();
  const size_t at = content.find(from);
  if (at == content.npos) return false;
  bringTable(name, content.replace(at, from.size(), to));
  return true;
}

/*
 * Measures how fast the configuration tables are parsed, read and searched, and how much memory
 * they take. Each speed test sets the table code against a simple equivalent on the same monster
 * data: a bare scan of the text, a vector of structs, or an unordered_map. The memory test loads
 * every sheet in the folder and looks at the growth of the heap.
 */
#include <charconv>

#include "bench.h"
#include "core/data/config.h"
#include "core/devtools/memdetect.h"
#include "localserver/testclient.h"
#include "platform/os/files.h"

namespace {
struct MonsterTypeData {
  i64 id, level;
  std::string_view name;
};

/// What every reader has to do: find tabs and line ends, convert digits to numbers, and keep these.
List scan(std::string_view s) {
  List cells;
  // A guess of four bytes per cell. If there are more cells, the list grows as usual.
  cells.reserve(s.size() / 4);
  for (const char *p = s.data(), *end = p + s.size(); p < end;) {
    const char* stop = p;
    while (stop < end && *stop != '\t' && *stop != '\n') ++stop;
    // from_chars leaves n alone when it finds no number, so empty cells and words count as 0:
    // "12", an empty cell and "ab" give 12, 0, 0.
    i64 n = 0;
    std::from_chars(p, stop, n);
    cells.push_back(n);
    p = stop + 1;
  }
  return cells;
}

/// The text of a sheet, with a line for each row, and every cell written out.
std::string spelledOut(const Sheet& sheet) {
  std::string out;
  const auto line = [&](auto&& cellOf) {
    for (size_t i = 0; i < sheet.getColumns().size(); ++i) out += (i ? "\t" : "") + cellOf(i);
    out += '\n';
  };
  // The header gives each column as name:type, with a question mark at the end if its cells may be
  // empty.
  line([&](size_t i) {
    const auto& column = sheet.getColumns()[i];
    const bool isKey = i == 0;  // a key is never empty
    return column.name + ':' + column.type + (!isKey && column.empty == '?' ? "?" : "");
  });
  // An empty cell becomes an empty text but keeps its tab, so the later cells stay in their
  // columns.
  for (const auto row : sheet.getRows()) line([&](size_t i) { return Cell(sheet, row, i) ? Cell(sheet, row, i).toText() : std::string(); });
  return out;
}

void readSheet(Measure& m) {
  const Sheet& monsters = the<ConfigManager>().sheet("MonsterTypeData");
  const auto text = spelledOut(monsters);
  // Writes to a volatile must happen, so the compiler can't drop the work whose result goes there.
  volatile i64 sink = 0;
  m.compare(
      "a sheet of " + std::to_string(monsters.getRows().size()) + " monsters", [&] { Sheet("M", text); }, "scanning its bytes",
      [&] { sink = scan(text).back(); }, {.mostTimesAsLong = 2});
}
void readFields(Measure& m) {
  const auto rows = table<MonsterTypeData>().all();
  // Copies the records into one block of plain structs. The same generic readAll then runs over
  // both, so only the access to the field differs.
  const std::vector<MonsterTypeData> structs(rows.begin(), rows.end());
  volatile i64 sink = 0;
  const auto readAll = [&](auto& all) {
    i64 sum = 0;
    for (auto& r : all) sum += r.level;
    sink = sum;
  };
  m.compare("a field of each record", [&] { readAll(rows); }, "of each struct", [&] { readAll(structs); }, {.mostTimesAsLong = 1.2});

  const auto sheetRows = getConfig("MonsterTypeData");
  // Looks the column up by its name for every row, which is why its limit is far wider than the
  // one above.
  const auto readByName = [&] {
    i64 sum = 0;
    for (const auto row : sheetRows) sum += i64(row["level"]);
    sink = sum;
  };
  m.compare("a cell of each row by its name", readByName, "of each struct", [&] { readAll(structs); }, {.mostTimesAsLong = 8});
}
void findRows(Measure& m) {
  std::unordered_map<i64, MonsterTypeData> byId;
  std::vector<i64> ids;
  for (auto& row : table<MonsterTypeData>().all()) {
    byId.emplace(row.id, row);
    ids.push_back(row.id);
  }
  // With 100 ids, place 1 is swapped with 7919 % 100 = 19. The searches then don't follow the
  // order of the rows, which would favour memory read in sequence.
  for (size_t i = 0; i < ids.size(); ++i) std::swap(ids[i], ids[i * 7919 % ids.size()]);  // shuffles them
  volatile i64 sink = 0;
  const auto findAll = [&](auto&& find) {
    i64 sum = 0;
    for (i64 id : ids) sum += find(id);
    sink = sum;
  };
  // Both lambdas use the found row without a test, since every id was taken from this table.
  m.compare(
      "a row by its key", [&] { findAll([](i64 id) { return table<MonsterTypeData>().find(id)->level; }); }, "in a std::unordered_map",
      [&] { findAll([&](i64 id) { return byId.find(id)->second.level; }); }, {.mostTimesAsLong = 2});
}
void tables(Measure& m) {
  TestClient client;
  readSheet(m);
  readFields(m);
  findRows(m);
}
void memory(Measure& m) {
  TestClient client;
  const auto folder = the<Files>().find("config/CfgEtc.tsv")->parent_path();
  // Taken after the client has started, so only what the sheets add from here on is counted.
  const size_t before = Memdetect::heapInUse();
  for (auto& file : std::filesystem::directory_iterator(folder))
    if (file.path().extension() == ".tsv") the<ConfigManager>().sheet(file.path().stem().string());
  m.limit("all tables in memory", double(Memdetect::heapInUse() - before) / 1e6, 60, "MB");
}
const Bench bench{"tables", tables}, all{"tables memory", memory};
}  // namespace

#include "core/data/sheet.h"

#include <bit>
#include <cstring>
#include <set>

#include "base/texts.h"

namespace {
constexpr size_t mostNumbers = 1'000'000;  // the most rows that a sheet can have, and the most numbers in all its lists

/// Where a text or a list of the sheet lies. A cell packs both numbers into one.
struct Place {
  size_t at, length;
};
i64 packed(Place place) { return i64(place.at << 32 | place.length); }
Place unpacked(i64 cell) { return {size_t(cell) >> 32, std::uint32_t(cell)}; }

i64 integer(std::string_view s) {
  const auto n = toNumber(s);
  if (!n) throw Error(text("not a number: \"%s\"", s));
  if (*n > greatestNumber || *n < -greatestNumber) throw Error(text("%s is too large a number: the limit is %s", s, greatestNumber));
  return *n;
}
/// Takes the part up to the next character `by` off the front of s, and returns it.
std::string_view cut(std::string_view& s, char by) {
  const auto* end = s.empty() ? nullptr : static_cast<const char*>(std::memchr(s.data(), by, s.size()));
  const auto part = end ? s.substr(0, size_t(end - s.data())) : s;
  s.remove_prefix(end ? part.size() + 1 : part.size());
  return part;
}
/// Like cut(), for the part up to the next tab. It goes letter by letter: cells are too short for a faster search.
std::string_view cutCell(std::string_view& s) {
  size_t n = 0;
  while (n < s.size() && s[n] != '\t') ++n;
  const auto part = s.substr(0, n);
  s.remove_prefix(std::min(n + 1, s.size()));
  return part;
}
}  // namespace

class SheetReader {
 public:
  explicit SheetReader(Sheet& sheet) : s(sheet) {}
  void read() {
    if (s.content.size() >> 31) throw Error(s.name + ": the file is larger than 2 GB");
    for (std::string_view rest = withoutMark(s.content); !rest.empty();) {
      auto line = cut(rest, '\n');
      ++lineNumber;
      if (line.ends_with('\r')) line.remove_suffix(1);
      if (line.empty() || line[0] == '#') continue;
      readUnlessWrong(line);
    }
    if (s.columns.empty()) throw Error(s.name + ":1:1: the line that names the columns is missing");
    numberKeysInOrder();
    if (!std::ranges::is_sorted(s.rows, {}, &Sheet::RowAt::key)) std::ranges::stable_sort(s.rows, {}, &Sheet::RowAt::key);
    leaveOutWrong();
    if (!repeats) leaveOutRepeated();
    hashKeys();
  }

 private:
  /// Reads the header or a line with rows. If there is a mistake in the line, notes that, and marks its rows for leaveOutWrong(). Throws if
  /// the whole sheet must be refused.
  void readUnlessWrong(std::string_view line) {
    const size_t rowsBefore = s.rows.size();
    const size_t cellsBefore = s.cells.size();
    areKeysRead = false;
    try {
      if (s.columns.empty())
        readHeader(line);
      else
        readLine(line);
    } catch (const Error& e) {
      const auto name = column < s.columns.size() ? s.columns[column].name : std::string();
      const std::string fault = text("%s:%s:%s%s: %s", s.name, lineNumber, column + 1, name.empty() ? "" : " (" + name + ")", e.what());
      const bool isPlaceUnknown = placesCount && !areKeysRead;  // nobody knows which group lacks this row, so no place can be trusted
      if (s.columns.empty() || keyCell == "*" || isPlaceUnknown) throw Error(fault);
      addFault(fault);
      for (size_t i = rowsBefore; i < s.rows.size(); ++i) s.rows[i].line = wrongLine;
      s.cells.resize(cellsBefore);
    }
  }
  void readHeader(std::string_view line) {
    std::vector<Sheet::Info> columns;
    for (column = 0; !line.empty(); ++column) {
      auto info = readColumn(cut(line, '\t'));
      if (std::ranges::find(columns, info.name, &Sheet::Info::name) != columns.end()) throw Error("two columns are named " + info.name);
      columns.push_back(std::move(info));
    }
    for (auto& c : columns) types += c.type;
    s.columns = std::move(columns);
    s.byText = types[0] == 's';
    s.cells.reserve(s.content.size() / 4);  // a guess: four letters for each cell
    defaults.assign(s.columns.size(), Sheet::absent);
    s.hashColumns();
  }
  /// Reads a column's header, such as "level:i": its name, and a letter for its type. Two signs may follow: ? or ^ says what an empty cell
  /// means, and in the first column, which holds the keys, + or * says that the sheet has groups.
  Sheet::Info readColumn(std::string_view part) {
    const bool isKey = column == 0;
    const size_t colon = part.rfind(':');
    const std::string name(part.substr(0, colon));
    auto type = colon == part.npos ? std::string_view() : part.substr(colon + 1);
    if (isKey && (type.ends_with('+') || type.ends_with('*'))) {
      repeats = true;
      placesCount = type.ends_with('+');
      type.remove_suffix(1);
    }
    const char forEmptyCells = type.size() == 2 ? type[1] : ' ';
    const bool isWellFormed = type.size() == 1 || forEmptyCells == '?' || forEmptyCells == '^';
    if (!isWellFormed || std::string_view("islv").find(type[0]) == std::string_view::npos)
      throw Error(text("column \"%s\" must end with its type: :i integer, :s text, :l list, :v any value", part));
    if (isKey && type != "i" && type != "s") throw Error("the first column is the key, so its type must be i or s");
    if (!isKey && name.empty()) throw Error("the column has no name");
    return {name, type[0], forEmptyCells};
  }

  /// Reads a row, or the defaults for the rows below: they stand in a line with the key *.
  void readLine(std::string_view line) {
    column = 0;  // errors name the current column
    const size_t width = s.columns.size();
    const size_t first = s.cells.size();
    const auto key = cut(line, '\t');
    const bool isFirstWithKey = key != keyCell;
    keyCell = key;
    if (key == "*") {
      std::vector<i64> cells(width, Sheet::absent);
      readCells(line, cells, [] { return Sheet::absent; });
      defaults = std::move(cells);
      return;
    }
    readKeys(key, std::uint32_t(first / width));
    areKeysRead = true;
    if (isFirstWithKey) groupStart = first;
    s.cells.resize(first + width, Sheet::absent);
    readCells(line, std::span(s.cells).subspan(first), [this, first] { return emptyCell(first); });
    s.lines.push_back(std::uint32_t(lineNumber));
  }
  /// Reads the cells behind the key. For an empty one, takes what valueOfEmpty() returns.
  template <class F> void readCells(std::string_view line, std::span<i64> cells, F valueOfEmpty) {
    for (size_t i = 1; i < cells.size(); ++i) {
      if (types[i] == 'i' && takeDigits(line, cells[i])) continue;  // most cells are plain numbers, which this reads quickly
      column = i;
      const auto part = cutCell(line);
      cells[i] = part.empty() ? valueOfEmpty() : readCell(part, types[i]);
    }
    column = cells.size();
    if (!line.empty()) throw Error("the row has more cells than the table has columns");
  }
  /// A fast path for nearly every cell: a few digits up to the next tab. For all others, also for signs and mistakes, it returns false and
  /// takes nothing.
  static bool takeDigits(std::string_view& line, i64& cell) {
    constexpr size_t most = 15;
    size_t n = 0;
    i64 value = 0;
    for (; n <= most && n < line.size() && unsigned(line[n] - '0') < 10; ++n) value = value * 10 + (line[n] - '0');
    if (!n || n > most || (n < line.size() && line[n] != '\t')) return false;
    line.remove_prefix(std::min(n + 1, line.size()));
    cell = value;
    return true;
  }
  /// What an empty cell of this column stands for. sheet.h explains the types and signs.
  i64 emptyCell(size_t lineStart) const {
    const auto& info = s.columns[column];
    const bool isFirstOfGroup = groupStart == lineStart;
    if (info.empty == '^' && !isFirstOfGroup) return s.cells[groupStart + column];
    if (defaults[column] != Sheet::absent) return defaults[column];
    const bool mayBeAbsent = info.empty != ' ';
    if (mayBeAbsent) return Sheet::absent;
    const bool isTextOrList = info.type == 's' || info.type == 'l';
    if (isTextOrList) return packed({.at = 0, .length = 0});
    throw Error(text("the cell is empty: fill it in, or write %s:%s? in the header", info.name, std::string(1, info.type)));
  }
  i64 readCell(std::string_view part, char type) {
    if (type == 'i') return integer(part);
    if (type == 's') return part[0] == '"' ? readQuoted(part) : packed({.at = offsetOf(part), .length = part.size()});
    if (type == 'l') return readList(part);
    s.values.push_back(readLiteral(part, "value"));
    return i64(s.values.size()) - 1;
  }
  size_t offsetOf(std::string_view part) const { return size_t(part.data() - s.content.data()); }
  i64 readList(std::string_view part) {
    const size_t from = s.numbers.size();
    bool isAtEnd = part == "{}";
    while (!isAtEnd) {
      isAtEnd = part.find(',') == part.npos;  // "1,2," goes on behind the last comma, and fails, since a number is missing there
      auto [n, last] = readRange(cut(part, ','), s.numbers.size());  // throws if the table gets too many numbers
      for (; n <= last; ++n) s.numbers.push_back(n);
    }
    return packed({.at = from, .length = s.numbers.size() - from});
  }
  /// Unquotes a text in place: its quoted form is never shorter.
  i64 readQuoted(std::string_view part) {
    const auto unquoted = readLiteral(part, "text");
    const size_t to = offsetOf(part);
    std::ranges::copy(unquoted.text(), s.content.begin() + i64(to));
    return packed({.at = to, .length = unquoted.text().size()});
  }

  /// Reads "7" or "3-5", and returns the first and the last number. count: how many numbers the table has already.
  static std::pair<i64, i64> readRange(std::string_view part, size_t count) {
    const size_t dash = part.find('-', 1);
    const i64 from = integer(part.substr(0, dash));
    const i64 to = dash == part.npos ? from : integer(part.substr(dash + 1));
    if (to < from) throw Error("the range ends before it begins");
    if (count >= mostNumbers || to - from >= i64(mostNumbers - count)) throw Error("the table has too many rows or numbers");
    return {from, to};
  }
  void readKeys(std::string_view cell, std::uint32_t line) {
    if (cell.empty()) throw Error("the row has no key in its first cell");
    if (s.byText) {
      while (!cell.empty()) s.rows.push_back({textKey(cut(cell, ' ')), line});
      return;
    }
    i64 single = 0;
    if (takeDigits(cell, single)) {
      s.rows.push_back({single, line});
      return;
    }
    while (!cell.empty()) {
      auto [key, last] = readRange(cut(cell, ' '), s.rows.size());  // throws if the table gets too many rows
      for (; key <= last; ++key) s.rows.push_back({key, line});
    }
  }
  /// Returns the number of a key that is a text: its place in the order of reading, until numberKeysInOrder() replaces it.
  i64 textKey(std::string_view key) {
    if (key.empty()) throw Error("there is a space too many before a key");
    s.textKeys.push_back(key);
    return i64(s.textKeys.size()) - 1;
  }
  /// Sorts the texts of the keys, and gives each row the place of its text in this order as its key.
  void numberKeysInOrder() {
    const auto asRead = s.textKeys;
    std::ranges::sort(s.textKeys);
    s.textKeys.erase(std::ranges::unique(s.textKeys).begin(), s.textKeys.end());
    if (!asRead.empty())
      for (auto& r : s.rows) r.key = std::ranges::lower_bound(s.textKeys, asRead[size_t(r.key)]) - s.textKeys.begin();
  }
  /// Fills `places`, the hash table in which Sheet::find() looks up the first row of a key. At most a quarter of it is used.
  void hashKeys() {
    const int bits = std::bit_width(s.rows.size()) + 2;
    s.places.resize(size_t(1) << bits, Sheet::none);
    s.placeShift = size_t(64 - bits);
    for (std::uint32_t i = 0; i < s.rows.size(); ++i)
      if (!i || s.rows[i].key != s.rows[i - 1].key) {
        s.places[s.placeOf(s.rows[i].key)] = i;
        ++s.keyCount;
      }
  }
  /// Leaves out the rows of wrong lines. If a row's place in its group says which level it is, one wrong row takes the whole group with it:
  /// otherwise the levels behind it would move up.
  void leaveOutWrong() {
    if (s.faults.empty()) return;
    if (repeats && !placesCount) {
      std::erase_if(s.rows, [](auto& row) { return row.line == wrongLine; });
      return;
    }
    for (auto& row : s.rows)
      if (row.line == wrongLine) s.leftOut.push_back(row.key);
    std::erase_if(s.rows, [this](auto& row) { return s.isLeftOut(row.key); });
  }
  /// In a sheet without groups, only the first row with a key counts.
  void leaveOutRepeated() {
    size_t kept = 0;
    for (auto& row : s.rows) {
      const bool isRepeated = kept && s.rows[kept - 1].key == row.key;
      if (isRepeated)
        reportRepeated(row, s.rows[kept - 1]);
      else
        s.rows[kept++] = row;
    }
    s.rows.resize(kept);
  }
  void reportRepeated(Sheet::RowAt row, Sheet::RowAt earlier) {
    const bool isNew = repeatedLines.insert(row.line).second;
    if (!isNew) return;  // each line is reported once, though a range of keys may repeat many
    const auto& keyName = s.columns[0].name;
    const std::string key = s.byText ? std::string(s.textKeys[size_t(row.key)]) : std::to_string(row.key);
    addFault(text("%s:%s: %s %s is already in line %s (if a key may have several rows, begin the header with %s:%s+)", s.name,
                  s.lineOf(row), keyName, key, s.lineOf(earlier), keyName, types.substr(0, 1)));
  }
  /// Notes what is wrong with a line that is left out. A table in which many are wrong is refused: it has another form.
  void addFault(std::string fault) {
    constexpr size_t most = 20;
    if (s.faults.size() == most) throw Error(text("more than %s lines are wrong, the first at %s", most, s.faults.front()));
    s.faults.push_back(std::move(fault));
  }

  static constexpr std::uint32_t wrongLine = UINT32_MAX;  // the RowAt::line of rows whose line has a mistake
  Sheet& s;
  std::string types;                      // the type of each column
  size_t lineNumber = 0;                  // the line that is being read, counted from 1
  size_t column = 0;                      // the column that is being read
  bool areKeysRead = false;               // whether all keys of that line are read
  std::string_view keyCell;               // the key cell of that line or, before it is read, of the line before
  size_t groupStart = 0;                  // where the cells of the first line with this key cell begin
  std::vector<i64> defaults;              // for empty cells, by column: those of the last line with the key *
  bool repeats = false;                   // the sheet has several rows for a key
  bool placesCount = false;               // a row's place in its group means something, such as a level
  std::set<std::uint32_t> repeatedLines;  // those with a key that an earlier line has
};

Sheet::Sheet(std::string sheetName, std::string text) : name(std::move(sheetName)), content(std::move(text)) { SheetReader(*this).read(); }
Sheet::~Sheet() = default;
std::uint32_t Sheet::find(std::string_view key) const {
  if (!byText) wrongKey();
  const auto found = std::ranges::lower_bound(textKeys, key);
  return found == textKeys.end() || *found != key ? none : places[placeOf(found - textKeys.begin())];
}
std::string_view Sheet::textOf(i64 cell, size_t column) const {
  if (cell == absent) return {};
  if (!column) return textKeys[size_t(cell)];
  const auto [at, length] = unpacked(cell);
  return std::string_view(content).substr(at, length);
}
std::span<const i64> Sheet::listOf(i64 cell) const {
  if (cell == absent) return {};
  const auto [at, length] = unpacked(cell);
  return std::span(numbers).subspan(at, length);
}
void Sheet::wrongKey() const {
  throw Error(name + (byText ? ": its keys are texts, but a number was looked up" : ": its keys are numbers, but a text was looked up"));
}
void Sheet::unknown(std::string_view column) const { throw TableError(text("%s has no column %s", name, column)); }

/// Searches for a hash table without collisions, so that one look finds a column.
void Sheet::hashColumns() {
  const auto placeAll = [this](int bits, std::uint32_t factor) {  // false if two columns would share a slot
    slots.assign(size_t(1) << bits, {});
    shift = std::uint32_t(32 - bits);
    multiplier = factor;
    for (std::uint32_t i = 0; i < columns.size(); ++i) {
      const auto hash = hashOf(columns[i].name);
      auto& slot = slots[(hash * multiplier) >> shift];
      if (slot.hash) return false;
      slot = {hash, i};
    }
    return true;
  };
  // With fewer bits, the table would hardly ever be without collisions.
  const int fewest = std::max(2, int(std::bit_width(columns.size() * columns.size() / 8)));
  for (int bits = fewest; bits < 20; ++bits)
    for (std::uint32_t tries = 0, factor = 0x9e3779b1u; tries < 200; ++tries, factor += 0x3c6ef372u)
      if (placeAll(bits, factor)) return;
  throw Error("the names of two columns can't be told apart by their hashes: rename one");
}

void Row::missing(std::string_view column) { throw Error(text("can't read %s: the table has no such row", column)); }
void Cell::wrong(char wanted) const {
  const auto& c = sheet.getColumns()[column];
  throw Error(
      text("%s.%s has the type %s, but the code reads it as %s", sheet.getName(), c.name, std::string(1, c.type), std::string(1, wanted)));
}
Cell::operator const Value&() const {
  static const Value nothing;
  check('v');  // throws if the column has another type than v, which allows any value
  return *this ? sheet.valueOf(cell) : nothing;
}
std::string Cell::toText() const {
  switch (sheet.getColumns()[column].type) {
    case 'i': return std::to_string(i64(*this));
    case 's': return std::string(std::string_view(*this));
    case 'v': return static_cast<const Value&>(*this).toText();
  }
  std::string all;
  for (i64 n : std::span<const i64>(*this)) all += (all.empty() ? "" : ",") + std::to_string(n);
  return '[' + all + ']';
}

/// The type of the columns that fill such a field.
static char columnTypeFor(reflect::Kind kind) {
  switch (kind) {
    case reflect::Kind::TextView:
    case reflect::Kind::OptionalTextView: return 's';
    case reflect::Kind::IntsView: return 'l';
    case reflect::Kind::ValueView: return 'v';
    default: return 'i';
  }
}
/// The column that a field reads. A field whose name C++ keeps for itself ends in _: auto_ reads auto.
static Column columnOf(const reflect::Field& f) { return Column(f.name.ends_with('_') ? f.name.substr(0, f.name.size() - 1) : f.name); }
static const Value* noValue() {
  static const Value nothing;
  return &nothing;
}
StructRows::StructRows(const Sheet& sheet, reflect::Fields fields, size_t size, const MayLack& mayLack)
    : sheet(sheet), size(size), bytes(std::make_unique<char[]>(sheet.getRows().size() * size)) {
  for (auto& f : fields)
    if (sheet.has(columnOf(f)))
      fill(f);
    else
      fillWithoutColumn(f, mayLack);
}
void StructRows::fill(const reflect::Field& f) {
  using enum reflect::Kind;
  const size_t column = sheet.columnOf(columnOf(f));
  const char type = sheet.getColumns()[column].type;
  const char wanted = columnTypeFor(f.kind);
  if (type != wanted)
    throw TableError(
        text("%s.%s has the type %s, but the code reads it as %s", sheet.getName(), f.name, std::string(1, type), std::string(1, wanted)));
  char* row = bytes.get();
  for (auto& r : sheet.getRows()) {
    const i64 cell = sheet.cell(r, column);
    const bool present = cell != Sheet::absent;
    switch (f.kind) {
      case Int: reflect::at<i64>(row, f) = present ? cell : 0; break;
      case OptionalInt: reflect::at<std::optional<i64>>(row, f) = present ? std::optional(cell) : std::nullopt; break;
      case TextView: reflect::at<std::string_view>(row, f) = sheet.textOf(cell, column); break;
      case OptionalTextView:
        reflect::at<std::optional<std::string_view>>(row, f) = present ? std::optional(sheet.textOf(cell, column)) : std::nullopt;
        break;
      case IntsView: reflect::at<std::span<const i64>>(row, f) = sheet.listOf(cell); break;
      case ValueView: reflect::at<const Value*>(row, f) = present ? &sheet.valueOf(cell) : noValue(); break;
      default: throw Error(text("%s.%s: columns can't be read into a field of this type", sheet.getName(), f.name));
    }
    row += size;
  }
}
/// Fills a field whose column the sheet lacks, or throws if the column must be there.
void StructRows::fillWithoutColumn(const reflect::Field& f, const MayLack& mayLack) {
  using enum reflect::Kind;
  const bool isRowNumber = f.name == mayLack.rowNumber && f.kind == Int;
  const bool isOptional = f.kind == OptionalInt || f.kind == OptionalTextView;
  if (!isRowNumber && !isOptional && !std::ranges::count(mayLack.columns, f.name)) sheet.columnOf(columnOf(f));  // throws
  if (!isRowNumber && f.kind != ValueView) return;  // the bytes are all 0, which is the empty value of every other type
  i64 place = 0;
  for (size_t i = 0; i < sheet.getRows().size(); ++i) {
    char* row = &bytes[i * size];
    const bool isFirstOfKey = !i || sheet.getRows()[i].key != sheet.getRows()[i - 1].key;
    place = isFirstOfKey ? 1 : place + 1;
    if (isRowNumber)
      reflect::at<i64>(row, f) = place;
    else
      reflect::at<const Value*>(row, f) = noValue();
  }
}

#pragma once
#include "base/run.h"
#include "core/data/value.h"

/// Game tables: assets/config/NAME.tsv, one row a line, cells separated by tabs. The first line names the columns and their types.
///
///     # a comment; empty lines are skipped too
///     id:i                 name:s   price:i?   maps:l        extra:v?
///     *                    无       10
///     1001-1003 2001       铁剑     25         351,352
///     1001                 " 木剑"             5             {num = 3, "x", {1, 2}}
///
/// Types: i integer, s text, l integers and ranges separated by commas, v any value as value.h reads it. An empty cell means "" for s and
/// {} for l, and is an error for i and v. If ? follows the type, an empty cell has no value, "" is the empty text and {} the empty list. If
/// ^ follows the type, an empty cell repeats what the first line with the same key cell has there, as for the levels of a skill. Cells that
/// a line leaves out at its end are empty. A text stands in double quotes, with \n \t \" \\ inside, if it begins with a quote, has a tab or
/// line break, or spaces at its ends.
///
/// Edit sheets as text: a spreadsheet program changes their quotes. A tab too many is an error only where the types differ, so look at a
/// new row by `./drive 'row NAME KEY'`, which prints it with the names of the columns.
///
/// Tests know some columns by their names: req_item and req_num say what a page takes, prize_types and prize_nums what it gives;
/// monster_id, map_id, attr_id and jump_id lead to rows of other tables.
///
/// The first column is the key. Its cell may hold several keys and ranges, separated by spaces: each key gets a row of its own. A key may
/// stand on one line only, unless the header says id:i+ or id:i*: then all lines with that key are a group of rows, in their order. With +,
/// a row's place in its group means something, as in a list of levels; with *, each row stands for itself, as goods do. A key column of
/// type s has texts for keys. A key column without a name (":i") can't be read as a column. A line with the key * holds defaults for the
/// empty cells of the lines below it. Rows are sorted by their keys, whatever their order in the file.
///
/// A line with a mistake is left out, and the error is reported once. All other rows with its key are left out, too, unless the header says
/// id:i*. Of two lines with the same key, the first counts. A table is refused as a whole if its header is wrong, or more than 20 lines.

/// A column's name, hashed while compiling.
struct Column {
  consteval Column(const char* s) : name(s), hash(hashOf(s)) {}
  explicit constexpr Column(std::string_view s) : name(s), hash(hashOf(s)) {}
  std::string_view name;
  std::uint32_t hash;
};

class Sheet {
 public:
  Sheet(std::string name, std::string text);  // if the text is faulty, throws an error that names file, line and column
  ~Sheet();
  struct Info {
    std::string name;
    char type, empty;  // type: i, s, l or v; empty: the sign behind the type, '?' or '^', or ' '
  };
  struct Group {
    std::uint32_t first = 0, count = 0;  // first: the number of the first row; count: how many rows there are
  };
  struct RowAt {
    i64 key;  // if keys are texts, the text's place among the sorted keys
    std::uint32_t line;
  };
  const std::string& getName() const { return name; }
  const std::vector<Info>& getColumns() const { return columns; }
  const std::vector<RowAt>& getRows() const { return rows; }
  size_t countKeys() const { return keyCount; }
  size_t lineOf(RowAt row) const { return lines[row.line]; }            // the number of the row's line in the file
  const std::vector<std::string>& getFaults() const { return faults; }  // what is wrong with the lines that were left out
  /// Whether the rows with that key were left out because of a mistake. Code must ask this where a missing row allows something.
  bool isLeftOut(i64 key) const { return std::ranges::binary_search(leftOut, key); }
  static constexpr std::uint32_t none = UINT32_MAX;
  std::uint32_t find(i64 key) const {  // the number of the first row with that key, or `none`
    if (byText) [[unlikely]]
      wrongKey();
    return places[placeOf(key)];
  }
  std::uint32_t find(std::string_view key) const;
  template <class K> Group group(const K& key) const {
    const auto first = find(key);
    auto end = first;
    while (end < rows.size() && rows[end].key == rows[first].key) ++end;
    return first == none ? Group{} : Group{first, end - first};
  }

  static constexpr i64 absent = INT64_MIN;
  i64 cell(RowAt row, size_t column) const { return column ? cells[row.line * columns.size() + column] : row.key; }
  std::string_view textOf(i64 cell, size_t column) const;
  std::span<const i64> listOf(i64 cell) const;
  const Value& valueOf(i64 cell) const { return values[size_t(cell)]; }
  size_t columnOf(Column c) const {
    const Slot& s = slots[(c.hash * multiplier) >> shift];
    if (s.hash != c.hash) [[unlikely]]
      unknown(c.name);
    return s.column;
  }
  bool has(Column c) const { return slots[(c.hash * multiplier) >> shift].hash == c.hash; }

 private:
  friend class SheetReader;
  struct Slot {
    std::uint32_t hash = 0, column = 0;
  };
  /// The place in `places` that holds the key, or the free place where it belongs.
  size_t placeOf(i64 key) const {
    const size_t last = places.size() - 1;
    size_t i = size_t(std::uint64_t(key) * 0x9e3779b97f4a7c15u >> placeShift);
    while (places[i & last] != none && rows[places[i & last]].key != key) ++i;
    return i & last;
  }
  [[noreturn]] void wrongKey() const;
  [[noreturn]] void unknown(std::string_view column) const;
  void hashColumns();
  std::string name, content;
  std::vector<Info> columns;
  std::vector<Slot> slots;
  std::uint32_t multiplier = 1, shift = 31;
  bool byText = false;
  std::vector<i64> cells;  // the cells line by line: a number, or the place of a text, list or value
  std::vector<i64> numbers;
  std::vector<Value> values;
  std::vector<std::string_view> textKeys;
  std::vector<RowAt> rows;
  std::vector<std::uint32_t> places;  // a hash table that is mostly empty: the first row of each key
  size_t keyCount = 0, placeShift = 63;
  std::vector<std::uint32_t> lines;  // the number of each line in the file, by RowAt::line
  std::vector<std::string> faults;
  std::vector<i64> leftOut;  // the keys whose rows were left out, in their order
};

/// One cell, for code that doesn't know the columns while it is compiled. It reads as what its column holds; an absent value reads as 0, ""
/// or {}.
class Cell {
 public:
  Cell(const Sheet& sheet, Sheet::RowAt row, size_t column) : sheet(sheet), column(column), cell(sheet.cell(row, column)) {}
  explicit operator bool() const { return cell != Sheet::absent; }
  operator i64() const {
    check('i');
    return *this ? cell : 0;
  }
  operator std::string_view() const {
    check('s');
    return sheet.textOf(cell, column);
  }
  operator std::span<const i64>() const {
    check('l');
    return sheet.listOf(cell);
  }
  operator const Value&() const;
  std::string toText() const;

 private:
  void check(char wanted) const {
    if (sheet.getColumns()[column].type != wanted) [[unlikely]]
      wrong(wanted);
  }
  [[noreturn]] void wrong(char wanted) const;
  const Sheet& sheet;
  size_t column;
  i64 cell;
};
class Row {
 public:
  Row() = default;
  Row(const Sheet& sheet, Sheet::RowAt row) : sheet(&sheet), row(row) {}
  explicit operator bool() const { return sheet; }
  Cell operator[](Column c) const {
    if (!sheet) [[unlikely]]
      missing(c.name);
    return {*sheet, row, sheet->columnOf(c)};
  }

 private:
  [[noreturn]] static void missing(std::string_view column);  // not inline, so that a read stays a few instructions
  const Sheet* sheet = nullptr;
  Sheet::RowAt row{};
};
class Rows {
 public:
  Rows(const Sheet& sheet, Sheet::Group group) : sheet(&sheet), group(group) {}
  size_t size() const { return group.count; }
  explicit operator bool() const { return group.count; }
  /// The row with that number, counted from 1; an empty one beyond the last.
  Row nth(i64 n) const { return n >= 1 && n <= group.count ? (*this)[size_t(n - 1)] : Row(); }
  Row operator[](size_t i) const { return {*sheet, sheet->getRows()[group.first + i]}; }
  struct Iterator {
    const Rows* rows;
    size_t i;
    Row operator*() const { return (*rows)[i]; }
    Iterator& operator++() {
      ++i;
      return *this;
    }
    bool operator==(const Iterator& o) const { return i == o.i; }
  };
  Iterator begin() const { return {this, 0}; }
  Iterator end() const { return {this, size()}; }

 private:
  const Sheet* sheet;
  Sheet::Group group;
};

/// What the struct of a row says about columns that a table may lack. Any other missing column is an error, as nothing may become free
/// because its price is missing. A field that is a std::optional needs no word here: without its column it has no value.
///   struct HorseSkinData {
///     static constexpr std::string_view mayLack[] = {"show_type"};  // then read as 0, "" or {}
///     static constexpr std::string_view rowNumber = "level";        // then the row's place among the rows with the same key, from 1
///     i64 id, level, show_type;
///   };
struct MayLack {
  std::span<const std::string_view> columns{};
  std::string_view rowNumber{};
  template <class T> static constexpr MayLack of() {
    MayLack all;
    if constexpr (requires { T::mayLack; }) all.columns = T::mayLack;
    if constexpr (requires { T::rowNumber; }) all.rowNumber = T::rowNumber;
    return all;
  }
  /// Whether each name is that of a field.
  constexpr bool fits(reflect::Fields fields) const {
    const auto isField = [&](std::string_view name) { return std::ranges::find(fields, name, &reflect::Field::name) != fields.end(); };
    return std::ranges::all_of(columns, isField) && (rowNumber.empty() || isField(rowNumber));
  }
};

/// The rows of a sheet as structs. A misspelt field doesn't compile, and a missing column is an error when the table is read, unless the
/// struct says that the table may lack it. Texts and lists are views of the sheet's own.
class StructRows {
 public:
  StructRows(const Sheet& sheet, reflect::Fields fields, size_t size, const MayLack& mayLack);
  const Sheet& sheet;
  const char* at(size_t row) const { return &bytes[row * size]; }

 private:
  void fill(const reflect::Field& field);
  void fillWithoutColumn(const reflect::Field& field, const MayLack& mayLack);
  size_t size;
  std::unique_ptr<char[]> bytes;
};
template <class T> struct Table {
  static_assert(std::is_trivially_copyable_v<T>,
                "the struct of a row can hold i64, string_view, std::optional of these, span<const i64> and const Value*");
  const StructRows& rows;

  template <class K> std::span<const T> group(const K& key) const {
    const auto [first, count] = rows.sheet.group(key);
    return {at(first), count};
  }
  /// The row with that key; in a group, its first row.
  template <class K> Found<T> find(const K& key) const {
    const auto first = rows.sheet.find(key);
    if (first != Sheet::none) return at(first);
    if constexpr (std::is_convertible_v<K, i64>) return {rows.sheet.getName(), i64(key)};
    return {};
  }
  std::span<const T> all() const { return {at(0), rows.sheet.getRows().size()}; }
  size_t size() const { return rows.sheet.countKeys(); }
  i64 lastKey() const { return rows.sheet.getRows().back().key; }
  bool isLeftOut(i64 key) const { return rows.sheet.isLeftOut(key); }

 private:
  const T* at(size_t row) const { return reinterpret_cast<const T*>(rows.at(row)); }
};

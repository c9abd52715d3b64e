/*
 * Gives typed access to a loaded sheet in two ways. Sheet finds a Row by key, the Row picks a cell
 * through the hashed Column, and the Field checks the column's type as it converts. Records lays
 * the same rows out as structs, which Table hands out without another type check. Row, Records and
 * Table only point into what they were made from, so the Sheet must outlive them and stay where it
 * is.
 */
#pragma once
#include <deque>
#include <unordered_map>
#include "base/run.h"

/// A column's name, hashed while compiling.
struct Column {
  // Being consteval, it leaves no hashing to a read; hashColumns() uses the same of() when
  // loading, and the two must agree.
  consteval Column(const char* s) : name(s), hash(of(s)) {}
  static constexpr std::uint32_t of(std::string_view s) {
    std::uint32_t h = 2166136261u;
    for (char c : s) h = (h ^ std::uint8_t(c)) * 16777619u;
    return h;
  }
  std::string_view name;
  std::uint32_t hash;
};

class Sheet;
// Nothing in a cell says which member is set; the type of its column does: s is text, l is list,
// anything else number.
union Cell {
  i64 number;
  const std::string* text;
  const List* list;
};

/// One cell, read as what its column holds.
class Field {
 public:
  Field(Cell c, char type, std::string_view name) : cell(c), type(type), name(name) {}
  operator i64() const {
    check('i');
    return cell.number;
  }
  operator const std::string&() const {
    check('s');
    return *cell.text;
  }
  operator const List&() const {
    check('l');
    return *cell.list;
  }
  const List& list() const { return *this; }
  // A list throws here, as the conversion to i64 checks the type.
  std::string toText() const { return type == 's' ? *cell.text : std::to_string(i64(*this)); }

 private:
  void check(char wanted) const {
    if (type != wanted) [[unlikely]]
      wrong(wanted);
  }
  [[noreturn]] void wrong(char wanted) const;
  Cell cell;
  char type;
  std::string_view name;
};

class Row {
 public:
  Row() = default;
  Row(const Sheet& sheet, size_t index);
  // To be tested before any read: an empty Row has no sheet to ask.
  explicit operator bool() const { return cells; }
  inline Field operator[](Column c) const;
  inline bool has(Column c) const;

 private:
  const Sheet* sheet = nullptr;
  const Cell* cells = nullptr;
  const bool* present = nullptr;
};

class Sheet {
 public:
  Sheet(std::string name, std::string_view text);
  ~Sheet();
  Row find(i64 key) const;
  std::vector<Row> rows(i64 key) const;
  size_t size() const;
  const std::string& getName() const { return name; }
  struct Info {
    std::string name;
    char type;
    bool optional;
  };
  struct Slot {
    std::uint32_t hash = 0;
    std::uint16_t index = 0;
    char type = 0;
  };
  const Slot& column(Column c) const {
    const Slot& s = slots[(c.hash * multiplier) >> shift];
    // A name the sheet lacks still lands in some slot, free or taken; the hash tells.
    if (s.hash != c.hash) [[unlikely]]
      unknown(c.name);
    return s;
  }
  std::vector<Info> columns;
  std::vector<Cell> cells;
  std::unique_ptr<bool[]> present;
  std::map<i64, std::pair<size_t, size_t>> keys;  // key to first row and number of rows
 private:
  [[noreturn]] void unknown(std::string_view column) const;
  void hashColumns();
  std::string name;
  std::vector<Slot> slots;
  std::uint32_t multiplier = 1, shift = 31;
  // Deques, since cells hold pointers to the elements, and emplace_back() on a vector could move
  // them.
  std::deque<std::string> texts;
  std::deque<List> lists;
};

inline Row::Row(const Sheet& s, size_t i) : sheet(&s), cells(&s.cells[i * s.columns.size()]), present(&s.present[i * s.columns.size()]) {}
inline Field Row::operator[](Column c) const {
  auto& s = sheet->column(c);
  return {cells[s.index], s.type, c.name};
}
inline bool Row::has(Column c) const { return present[sheet->column(c).index]; }

/// The same sheet as structs: a misspelt field does not compile, a missing column stops the load.
/// Texts and lists are views of the sheet's own.
class Records {
 public:
  Records(const Sheet& sheet, reflect::Fields fields, size_t size, std::string_view type);
  ~Records();
  struct Group {
    const void* first = nullptr;
    size_t count = 0;
  };
  Group group(i64 key) const;
  size_t count() const;

 private:
  const Sheet& sheet;
  // The distance between rows; it must be sizeof(T) of the Table that reads them.
  size_t size;
  std::unique_ptr<char[]> bytes;
};
template <class T> class Table {
  // The structs are filled in raw bytes, with no constructor or destructor run.
  static_assert(std::is_trivially_copyable_v<T>, "rows hold i64, optional<i64>, string_view and span<const i64>");

 public:
  explicit Table(const Records& records) : records(records) {}
  Found<T> find(i64 key) const { return static_cast<const T*>(records.group(key).first); }
  std::span<const T> group(i64 key) const {
    auto [first, n] = records.group(key);
    return {static_cast<const T*>(first), n};
  }
  size_t size() const { return records.count(); }

 private:
  const Records& records;
};

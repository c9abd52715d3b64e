/*
 * Loads tables on first use and hands out references to what it keeps. A table's text goes through
 * readOnce(), which can reuse what an earlier run parsed, and readUnlessFaulty(), which remembers
 * failures, into the maps of ConfigManager. Typed rows and structs of constants are then built
 * from a sheet once for each struct. The functions at the end look tables up by name and turn
 * their rows into text for the developer.
 */
#include "core/data/config.h"

#include <deque>

#include "base/parts.h"
#include "base/texts.h"
#include "platform/os/files.h"

static const Service<ConfigManager> service{Life::Run, 40};

// The slots are all made here, because ownTable() indexes them without a check and hands out
// references to them.
ConfigManager::ConfigManager() : byType(size_t(typeCount<ConfigManager>())) {}
ConfigManager::~ConfigManager() = default;

static std::string fileOf(std::string_view name, std::string_view extension) { return text("config/%s.%s", name, extension); }
static std::string contentOf(std::string_view name, std::string_view extension) {
  auto content = the<Files>().read(fileOf(name, extension));
  if (!content) throw Error(text("there is no table %s", fileOf(name, extension)));
  return std::move(*content);
}
/// Reads a table, or returns what an earlier run of this process has read, if the file still has the same text. After an update the client
/// starts anew within the process, and few tables have changed.
template <class T>
static std::shared_ptr<T> readOnce(std::string_view name, std::string_view extension,
                                   std::shared_ptr<T> (*read)(std::string_view, std::string)) {
  struct Known {
    size_t hash = 0;  // the hash of the table's text
    std::shared_ptr<T> table;
  };
  // Being static, the map outlives each ConfigManager. Each T has its own map, so NAME.tsv and
  // NAME.table don't collide although the extension isn't part of the key.
  static std::map<std::string, Known, std::less<>> all;
  std::string content = contentOf(name, extension);
  // Must come before the text is moved into read().
  const size_t hash = std::hash<std::string>()(content);
  auto& known = all[std::string(name)];
  // If read() throws, nothing is assigned: a new name keeps a null table, which is why null is
  // tested besides the hash.
  if (!known.table || known.hash != hash) known = {hash, read(name, std::move(content))};
  return known.table;
}
bool ConfigManager::has(std::string_view name, std::string_view extension) const { return the<Files>().has(fileOf(name, extension)); }
/// Returns what read() returns. If that fails, it isn't tried again, since code may ask for a faulty table in each frame.
template <class F> auto ConfigManager::readUnlessFaulty(std::string_view name, F read) {
  if (const auto known = faulty.find(name); known != faulty.end()) throw TableError(known->second);
  try {
    return read();
  } catch (const Error& e) {
    // A missing file ends up here too. Callers get a TableError with the same words at the first
    // failure and at each later one.
    faulty.emplace(name, e.what());
    throw TableError(e.what());
  }
}
ConfigManager::ReadSheet& ConfigManager::read(std::string_view name) {
  if (const auto known = sheets.find(name); known != sheets.end()) return *known->second;
  // Captures nothing, so that it converts to the function pointer that readOnce() takes.
  const auto parse = [](std::string_view name, std::string text) { return std::make_shared<ReadSheet>(name, std::move(text)); };
  auto sheet = readUnlessFaulty(name, [&] { return readOnce<ReadSheet>(name, "tsv", parse); });
  // These faults don't keep the table from being used. They are reported once in each run, even if
  // the sheet was parsed in an earlier one, since later calls return before this line.
  for (auto& fault : sheet->sheet.getFaults()) report("a table", TableError(fault));
  return *sheets.emplace(name, std::move(sheet)).first->second;
}
const Sheet& ConfigManager::sheet(std::string_view name) { return read(name).sheet; }
const Value& ConfigManager::handWrittenTable(std::string_view name) {
  if (const auto known = handWritten.find(name); known != handWritten.end()) return *known->second;
  const auto read = [](std::string_view name, std::string text) { return std::make_shared<const Value>(readLiteral(text, name)); };
  auto table = readUnlessFaulty(name, [&] { return readOnce<const Value>(name, "table", read); });
  return *handWritten.emplace(name, std::move(table)).first->second;
}
// Goes past both the kept tables and the list of faulty ones, so a file that was missing or wrong
// before gets another try.
Value ConfigManager::readAfresh(std::string_view name) const { return readLiteral(contentOf(name, "table"), name); }
// The rows are kept with their sheet under the type's number, so a struct that serves two tables
// has a list in each. Once a list exists, fields, size and mayLack are ignored: they must be the
// same at each call for a type.
const StructRows& ConfigManager::structRows(int type, std::string_view name, reflect::Fields fields, size_t size, const MayLack& mayLack) {
  auto& table = read(name);
  // Must be an error, since code takes the first or last row of a table without asking.
  if (table.sheet.getRows().empty()) throw TableError(text("%s.tsv has no rows", name));
  auto& rows = table.rows[type];
  // If this throws, the entry stays null and the next call builds the rows again.
  if (!rows) rows = std::make_unique<const StructRows>(table.sheet, fields, size, mayLack);
  return *rows;
}
namespace {
struct ConstantLists : std::deque<std::vector<i64>> {};  // a deque, since the structs of constants() refer to its elements
}  // namespace
// Fills raw bytes that the caller casts to its struct: each field's name is looked up as a row,
// and the row's value is written to the field's place. The bytes are kept only after every field
// has been filled, so a caller never gets a half-filled struct, and a failed call is tried afresh
// next time.
const void* ConfigManager::constants(std::string_view name, reflect::Fields fields, size_t size) {
  const void* idOfStruct = fields.data();  // each struct's list of fields has its own address
  if (const auto known = named.find(idOfStruct); known != named.end()) return known->second.get();
  const auto& all = sheet(name);
  auto record = std::make_unique<char[]>(size);
  for (auto& f : fields) {
    const auto [first, count] = all.group(f.name);
    if (!count) throw TableError(text("%s has no row %s", name, f.name));
    // If several rows have this name, the first one counts.
    const Value& value = Row(all, all.getRows()[first])["value"];
    if (f.kind == reflect::Kind::IntsView && value.isTable()) {
      auto& list = derived<ConstantLists>().emplace_back();
      for (auto& n : value.list()) { list.push_back(n.number()); }
      // The span is taken only when the list is complete, because push_back may move the numbers.
      reflect::at<std::span<const i64>>(record.get(), f) = list;
    } else if (f.kind == reflect::Kind::Int && value.isNumber()) {
      reflect::at<i64>(record.get(), f) = value.number();
    } else {
      throw TableError(text("%s: the value of %s has another type than the code reads", name, f.name));
    }
  }
  return named.emplace(idOfStruct, std::move(record)).first->second.get();
}
// Drops whatever may come from the old table. Constants and derived objects don't record which
// tables they were made from, so those of all tables go, and callers must fetch them again. The
// new sheet doesn't pass through readOnce(), so a later run reads the file as before.
void ConfigManager::replace(std::string_view name, std::string text) {
  std::ranges::fill(byType, nullptr);
  named.clear();
  computed.clear();
  faulty.clear();
  sheets.insert_or_assign(std::string(name), std::make_shared<ReadSheet>(name, std::move(text)));
}

Rows getConfig(std::string_view name, i64 key) {
  const auto& sheet = the<ConfigManager>().sheet(name);
  return {sheet, sheet.group(key)};
}
Rows getConfig(std::string_view name) {
  const auto& sheet = the<ConfigManager>().sheet(name);
  return {sheet, {0, std::uint32_t(sheet.getRows().size())}};
}

namespace {
using Fields = std::vector<std::pair<std::string, std::string>>;
// Skips columns without a name and empty cells, so asking for such a field later gives "absent".
Fields fieldsOf(const Sheet& sheet, Sheet::RowAt row) {
  Fields fields;
  for (size_t i = 0; i < sheet.getColumns().size(); ++i) {
    if (const auto& name = sheet.getColumns()[i].name; !name.empty())
      if (const Cell cell(sheet, row, i); cell) fields.emplace_back(name, cell.toText());
  }
  return fields;
}
// A plain value becomes one field called "value". List entries are numbered from 1: a list of 10
// and 20 gives 1=10 and 2=20, followed by the other numbers and then the names.
Fields fieldsOf(const Value& v) {
  Fields fields;
  if (!v.isTable()) return {{"value", v.toText()}};
  const auto& e = v.entries();
  for (size_t i = 0; i < e.list.size(); ++i) fields.emplace_back(std::to_string(i + 1), e.list[i].toText());
  for (auto& [key, entry] : e.numbered) fields.emplace_back(std::to_string(key), entry.toText());
  for (auto& [key, entry] : e.named) fields.emplace_back(key, entry.toText());
  return fields;
}
/// The file and line of a row: "JingjieData.tsv:12".
std::string placeOf(const Sheet& sheet, Sheet::RowAt row) { return text("%s.tsv:%s", sheet.getName(), sheet.lineOf(row)); }
/// Whether the table is a nested one: there is only NAME.table, no NAME.tsv.
bool isNested(std::string_view name) {
  auto& config = the<ConfigManager>();
  return !config.has(name, "tsv") && config.has(name, "table");
}
/// The rows that have this key in their first column, which holds texts or numbers.
Sheet::Group groupOf(const Sheet& sheet, std::string_view key) {
  const bool holdsTexts = sheet.getColumns()[0].type == 's';
  if (holdsTexts) return sheet.group(key);
  const auto number = toNumber(key);
  return number ? sheet.group(*number) : Sheet::Group();
}
std::vector<Fields> rowsOf(std::string_view name, std::string_view key) {
  auto& config = the<ConfigManager>();
  std::vector<Fields> rows;
  if (isNested(name)) {
    const auto& all = config.handWrittenTable(name);
    // A key that reads as a number is looked up as a number, not as a name. Either way a nested
    // table yields one row at most.
    const auto number = toNumber(key);
    if (const auto& entry = number ? all[*number] : all[key]) rows.push_back(fieldsOf(entry));
    return rows;
  }
  const auto& sheet = config.sheet(name);
  const auto group = groupOf(sheet, key);
  for (auto& r : std::span(sheet.getRows()).subspan(group.first, group.count)) {
    Fields& fields = rows.emplace_back(fieldsOf(sheet, r));
    // Goes in front, so that "row NAME KEY at" finds the place of the row even if a column has
    // that name too.
    fields.emplace(fields.begin(), "at", placeOf(sheet, r));
  }
  return rows;
}
std::string describeSize(std::string_view name) {
  auto& config = the<ConfigManager>();
  if (isNested(name)) {
    const auto& e = config.handWrittenTable(name).entries();
    // Each key of a nested table counts as one row, whereas in a sheet several rows may share a
    // key.
    const auto keys = e.list.size() + e.numbered.size() + e.named.size();
    return text("keys %s rows %s", keys, keys);
  }
  const auto& sheet = config.sheet(name);
  return text("keys %s rows %s", sheet.countKeys(), sheet.getRows().size());
}
}  // namespace

// Gives one line for each row, such as "at=JingjieData.tsv:12", a tab and "level=5", or just the
// value if a field is named.
std::string describeTable(std::span<const std::string_view> words) {
  if (words.size() == 2 && words[0] == "table") return describeSize(words[1]);
  // The sizes are tested first, so that words[0] isn't read from an empty list.
  if (words.size() < 3 || words.size() > 4 || words[0] != "row") return "table NAME | row NAME KEY [FIELD]";
  std::string all;
  for (auto& row : rowsOf(words[1], words[2])) {
    if (!all.empty()) all += '\n';
    if (words.size() == 4) {
      const auto field = std::ranges::find(row, words[3], &Fields::value_type::first);
      all += field == row.end() ? "absent" : field->second;
    } else {
      for (size_t i = 0; i < row.size(); ++i) { all += (i ? "\t" : "") + row[i].first + '=' + row[i].second; }
    }
  }
  return all.empty() ? "absent" : all;
}

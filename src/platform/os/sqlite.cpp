/*
 * Runs SQL on one SQLite connection and copies the results into plain C++ values. Queries go
 * through a Statement, which prepares, binds, steps and finalizes; each() builds rows from it,
 * excute() collects those rows, and excuteNonQuery() only steps. The outcome of each stage lands
 * in `result`, so an error at one of them stops the later ones and is still there to report at the
 * end.
 */
#include "platform/os/sqlite.h"

#include <sqlite3.h>

#include "base/texts.h"

namespace {
/// A prepared statement with its values.
class Statement {
 public:
  Statement(sqlite3* db, const char* sql, const Sqlite::Values& values) {
    // Without a database the result is an error from the start, so next() returns false at once.
    // Only the first statement in `sql` is compiled.
    result = db ? sqlite3_prepare_v2(db, sql, -1, &statement, nullptr) : SQLITE_MISUSE;
    // Binding stops at the first failure. SQLite counts parameters from 1, so values[0] belongs to
    // parameter 1.
    for (size_t i = 0; i < values.size() && result == SQLITE_OK; ++i)
      result = std::visit([&](auto& v) { return bind(int(i) + 1, v); }, values[i]);
  }
  Statement(const Statement&) = delete;
  ~Statement() { sqlite3_finalize(statement); }
  /// Moves on to the first or next row. False if there is none; `result` is then SQLITE_DONE, or the error that has ended the statement.
  bool next() {
    // After the last row or an error, step must not be called again: SQLite would start the
    // statement anew.
    if (result == SQLITE_OK || result == SQLITE_ROW) result = sqlite3_step(statement);
    return result == SQLITE_ROW;
  }
  int result;
  sqlite3_stmt* statement = nullptr;

 private:
  int bind(int at, std::nullptr_t) { return sqlite3_bind_null(statement, at); }
  int bind(int at, i64 v) { return sqlite3_bind_int64(statement, at, v); }
  int bind(int at, double v) { return sqlite3_bind_double(statement, at, v); }
  // SQLITE_TRANSIENT makes SQLite copy the text, so it needn't outlive this call.
  int bind(int at, const std::string& v) { return sqlite3_bind_text(statement, at, v.data(), int(v.size()), SQLITE_TRANSIENT); }
};

Sqlite::Value valueOf(sqlite3_stmt* s, int column) {
  switch (sqlite3_column_type(s, column)) {
    case SQLITE_INTEGER: return i64(sqlite3_column_int64(s, column));
    case SQLITE_FLOAT: return sqlite3_column_double(s, column);
    case SQLITE_NULL: return nullptr;
    default: {
      // Text and blobs both end up here. The pointer is null for an empty blob, and the length is
      // asked for separately, so zero bytes inside survive.
      const auto* bytes = static_cast<const char*>(sqlite3_column_blob(s, column));
      return std::string(bytes ? bytes : "", size_t(sqlite3_column_bytes(s, column)));
    }
  }
}
}  // namespace

Sqlite::Sqlite(const std::filesystem::path& path) {
  if (!open(path)) throw Error(::text("%s can't be opened", path.string()));
}
static sqlite3* openDatabase(const std::filesystem::path& path, int flags) {
  sqlite3* db = nullptr;
  if (sqlite3_open_v2(path.c_str(), &db, flags, nullptr) == SQLITE_OK) {
    sqlite3_busy_timeout(db, 2000);
    return db;
  }
  // Even a failed open usually leaves a handle that has to be closed; closing null does nothing.
  sqlite3_close(db);
  return nullptr;
}
bool Sqlite::open(const std::filesystem::path& path) {
  // The former database is closed first, so after a failure none is open.
  close();
  db = openDatabase(path, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE);
  return db;
}
bool Sqlite::openReadOnly(const std::filesystem::path& path) {
  close();
  db = openDatabase(path, SQLITE_OPEN_READONLY);
  return db;
}
void Sqlite::close() { sqlite3_close(std::exchange(db, nullptr)); }

// The same Row is reused for each call of `fn`, which must copy what it wants to keep. The column
// names are read once, at the first row, and copies of the row share them.
void Sqlite::each(const char* sql, const Values& values, const std::function<void(const Row&)>& fn) {
  Statement s(db, sql, values);
  Row row;
  while (s.next()) {
    const int columns = sqlite3_column_count(s.statement);
    if (!row.names) {
      std::vector<std::string> names;
      for (int i = 0; i < columns; ++i) names.emplace_back(sqlite3_column_name(s.statement, i));
      row.names = std::make_shared<const std::vector<std::string>>(std::move(names));
    }
    row.values.clear();
    for (int i = 0; i < columns; ++i) row.values.push_back(valueOf(s.statement, i));
    fn(row);
  }
  // Rows that came before the error have already been given to `fn`.
  if (s.result != SQLITE_DONE) throw Error(::text("%s: %s", sql, db ? sqlite3_errmsg(db) : "no database is open"));
}
std::vector<Sqlite::Row> Sqlite::excute(const char* sql, const Values& values) {
  std::vector<Row> rows;
  each(sql, values, [&](const Row& row) { rows.push_back(row); });
  return rows;
}
// Rows that the statement returns are stepped over and discarded, so that it runs to its end.
int Sqlite::excuteNonQuery(const char* sql, const Values& values) {
  Statement s(db, sql, values);
  while (s.next()) {}
  return s.result == SQLITE_DONE ? SQLITE_OK : s.result;
}
i64 Sqlite::lastId() const { return sqlite3_last_insert_rowid(db); }
void Sqlite::remove(const std::filesystem::path& path) {
  std::error_code error;
  // Errors are ignored, since some of these files are usually missing.
  for (const char* ending : {"", "-journal", "-wal", "-shm"}) std::filesystem::remove(path.string() + ending, error);
}

size_t Sqlite::Row::at(std::string_view column) const {
  // If two columns have the same name, the first one counts.
  for (size_t i = 0; names && i < names->size(); ++i)
    if ((*names)[i] == column) return i;
  throw Error(::text("the result of the query has no column %s", column));
}
const Sqlite::Value& Sqlite::Row::operator[](std::string_view column) const { return values.at(at(column)); }
std::string Sqlite::Row::text(size_t column) const {
  const Value& v = values.at(column);
  if (auto* s = std::get_if<std::string>(&v)) return *s;
  if (auto* n = std::get_if<i64>(&v)) return std::to_string(*n);
  if (auto* d = std::get_if<double>(&v)) return ::text("%s", *d);
  return {};
}
i64 Sqlite::Row::number(size_t column) const {
  const Value& v = values.at(column);
  if (auto* n = std::get_if<i64>(&v)) return *n;
  // The fraction is cut off: 2.9 gives 2.
  if (auto* d = std::get_if<double>(&v)) return i64(*d);
  if (auto* s = std::get_if<std::string>(&v)) return toNumber(*s).value_or(0);
  return 0;
}

#pragma once
#include <filesystem>

#include "base/base.h"

/// One SQLite database. Values travel beside a statement, never inside its text.
class Sqlite {
 public:
  using Value = std::variant<std::nullptr_t, i64, double, std::string>;
  using Values = std::vector<Value>;
  class Row {
   public:
    const Value& operator[](size_t column) const { return values.at(column); }
    const Value& operator[](std::string_view column) const;  // throws if the statement returns no column of that name
    size_t size() const { return values.size(); }
    std::string text(size_t column) const;  // a number as its digits, null as the empty text
    i64 number(size_t column) const;        // 0 for what is no number
    std::string text(std::string_view column) const { return text(at(column)); }
    i64 number(std::string_view column) const { return number(at(column)); }

   private:
    friend class Sqlite;
    size_t at(std::string_view column) const;
    std::shared_ptr<const std::vector<std::string>> names;
    Values values;
  };

  Sqlite() = default;
  explicit Sqlite(const std::filesystem::path& path);  // throws when it can't be opened
  Sqlite(Sqlite&& o) noexcept : db(std::exchange(o.db, nullptr)) {}
  Sqlite& operator=(Sqlite&& o) noexcept {
    std::swap(db, o.db);
    return *this;
  }
  ~Sqlite() { close(); }
  bool open(const std::filesystem::path& path);          // makes the file if it is missing; false if it can't be opened
  bool openReadOnly(const std::filesystem::path& path);  // never makes or changes a file
  void close();
  bool isOpen() const { return db; }

  int excuteNonQuery(const char* sql, const Values& values = {});       // returns SQLite's own result code, 0 for success
  std::vector<Row> excute(const char* sql, const Values& values = {});  // if it fails, throws SQLite's message
  void each(const char* sql, const Values& values, const std::function<void(const Row&)>& fn);  // calls fn for each row
  i64 lastId() const;

  static void remove(const std::filesystem::path& path);  // removes the file, and those that SQLite keeps beside it

 private:
  struct sqlite3* db = nullptr;
};

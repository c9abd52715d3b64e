#pragma once
#include "base/base.h"

/// A hand-written table, or a value in it: {5, "text", name = {true, 0.5}, [10] = 'x', 100000000 + 30058}. It is read as data, never run,
/// and never changes. Entries without a key are numbered from 1; `nil` is an entry without a value, which counts, too. An entry that
/// doesn't exist is a Value that counts as false. Reading a Value as another kind than it is throws, except that "12" is also a number, and
/// 1 also true. Reading a missing number or text throws, too, unless a default is given: v["num"].number(1).
class Value {
 public:
  struct Entries;
  Value() = default;
  Value(std::same_as<bool> auto b) : value(b) {}
  Value(i64 n) : value(n) {}
  Value(double n) : value(n) {}
  Value(std::string s) : value(std::move(s)) {}
  Value(Entries entries);

  explicit operator bool() const { return value.index() != 0; }  // true if there is a value, even if that is 0 or false
  const Value& operator[](i64 key) const;
  const Value& operator[](std::string_view key) const;
  bool isNumber() const { return std::holds_alternative<i64>(value); }  // a whole one
  bool isNumeric() const { return isNumber() || std::holds_alternative<double>(value); }
  bool isText() const { return std::holds_alternative<std::string>(value); }
  bool isTable() const { return std::holds_alternative<Shared>(value); }
  i64 number() const;
  i64 number(i64 otherwise) const { return *this ? number() : otherwise; }  // otherwise: if there is no value
  double fraction() const;                                                  // any number, whole or not
  bool truth() const;                                                       // false if there is no value
  const std::string& text() const;
  std::string_view text(std::string_view otherwise) const { return *this ? std::string_view(text()) : otherwise; }
  const std::vector<Value>& list() const;                      // the entries 1, 2, 3 ... up to the first gap; empty if there is no value
  std::vector<std::pair<i64, const Value*>> numbered() const;  // all entries with numbers, in their order
  const Entries& entries() const;
  std::string toText() const;  // numbers and texts as they are, tables as [1,2] and {name=1}

 private:
  using Shared = std::shared_ptr<const Entries>;
  [[noreturn]] void wrong(std::string_view wanted) const;
  std::variant<std::monostate, bool, i64, double, std::string, Shared> value;
};
struct Value::Entries {
  std::vector<Value> list;  // the entries 1, 2, 3 ...
  std::map<i64, Value> numbered;
  std::map<std::string, Value, std::less<>> named;
};

/// Reads a table written by hand. In a file it may have a name: "return {...}", "local name = {...} return name". Errors name
/// source:line:column.
Value readLiteral(std::string_view text, std::string_view source);
std::string_view withoutMark(std::string_view text);  // without the byte order mark with which some editors begin a file

#pragma once
#include <unordered_map>

#include "base/typeindex.h"
#include "core/data/sheet.h"

/// The game's tables. Each is read from config/ in the search path on first use, and kept until the run ends. Tables never change: a
/// feature that works something out for a row keeps it elsewhere. Asking for a missing or faulty table throws each time.
class ConfigManager {
 public:
  ConfigManager();
  ~ConfigManager();
  const Sheet& sheet(std::string_view name);             // NAME.tsv, which sheet.h explains
  const Value& handWrittenTable(std::string_view name);  // NAME.table, a nested table, which value.h explains
  Value readAfresh(std::string_view name) const;         // NAME.table, read from its file at each call
  bool has(std::string_view name, std::string_view extension) const;
  const StructRows*& ownTable(int type) { return byType[size_t(type)]; }  // the table that is named after the type; null until it is read
  const StructRows& structRows(int type, std::string_view name, reflect::Fields fields, size_t size, const MayLack& mayLack);
  const void* constants(std::string_view name, reflect::Fields fields, size_t size);
  void replace(std::string_view name, std::string text);  // for tests: takes the place of NAME.tsv
  template <class T> T& derived() {
    auto& kept = computed[typeKey<T>()];
    if (!kept) kept = std::make_shared<T>();
    return *static_cast<T*>(kept.get());
  }

 private:
  struct Hash : std::hash<std::string_view> {
    using is_transparent = void;
  };
  template <class T> using ByName = std::unordered_map<std::string, std::shared_ptr<T>, Hash, std::equal_to<>>;
  struct ReadSheet {
    ReadSheet(std::string_view name, std::string text) : sheet(std::string(name), std::move(text)) {}
    const Sheet sheet;
    std::unordered_map<int, std::unique_ptr<const StructRows>> rows{};  // the table's rows for each struct that reads them
  };
  ReadSheet& read(std::string_view name);
  template <class F> auto readUnlessFaulty(std::string_view name, F read);
  ByName<ReadSheet> sheets;
  ByName<const Value> handWritten;
  std::map<std::string, std::string, std::less<>> faulty;          // what is wrong with the tables that couldn't be read
  std::vector<const StructRows*> byType;                           // the tables that are named after their type
  std::unordered_map<const void*, std::unique_ptr<char[]>> named;  // what constants() has returned, by the fields of the struct
  std::unordered_map<TypeKey, std::shared_ptr<void>> computed;     // what derived() has made, by its type
};

/// The table with the name of the struct. The struct's fields say which columns are read:
///   struct JingjieData { i64 level, req_item_num; };
///   table<JingjieData>().find(level + 1)->req_item_num
/// Tables with the same columns may share a struct: table<HorseData>("HeroHorseData").
template <class T> Table<T> table(std::string_view name) {
  constexpr MayLack mayLack = MayLack::of<T>();
  static_assert(mayLack.fits(reflect::fields<T>), "mayLack and rowNumber may only name fields of the struct");
  return Table<T>(the<ConfigManager>().structRows(typeIndex<ConfigManager, T>, name, reflect::fields<T>, sizeof(T), mayLack));
}
template <class T> Table<T> table() {
  auto& own = the<ConfigManager>().ownTable(typeIndex<ConfigManager, T>);
  if (!own) own = &table<T>(reflect::typeName<T>()).rows;
  return Table<T>(*own);
}
/// A table of constants, each row of which holds a name and a value. The struct's fields say which constants are read:
///   struct CfgEtc { i64 km_value_max; std::span<const i64> addition_pos_types; };
///   constants<CfgEtc>().km_value_max
template <class T> const T& constants() {
  static_assert(std::is_trivially_copyable_v<T>);
  return *static_cast<const T*>(the<ConfigManager>().constants(reflect::typeName<T>(), reflect::fields<T>, sizeof(T)));
}
/// An object that is computed from tables, such as an index or a sorted list. It is made on first use, and kept as long as the tables.
template <class T> T& derived() { return the<ConfigManager>().derived<T>(); }
/// The rows with that key, for code that doesn't know the columns while it is compiled. All other code uses table<T>().
Rows getConfig(std::string_view name, i64 key);
Rows getConfig(std::string_view name);

/// The developer's look into the tables: "table NAME", "row NAME KEY", "row NAME KEY FIELD".
std::string describeTable(std::span<const std::string_view> words);

#pragma once
#include "core/sheet.h"

/// Game data, each table loaded on first use.
class ConfigManager {
 public:
  explicit ConfigManager(std::string folder);
  ~ConfigManager();
  const Sheet& sheet(const std::string& name);
  const Records& records(std::string_view name, reflect::Fields fields, size_t size);
  void replace(const std::string& name, std::string_view text);  // for tests
 private:
  std::string folder;
  std::map<std::string, std::unique_ptr<Sheet>> sheets;
  std::map<const void*, std::unique_ptr<Records>> tables;  // by their fields
};
template <class T> Table<T> table() {
  return Table<T>(the<ConfigManager>().records(reflect::typeName<T>(), reflect::fields<T>, sizeof(T)));
}

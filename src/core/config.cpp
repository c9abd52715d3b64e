/*
 * Reads tables from the .tsv files of one folder on first use and keeps them, both as parsed
 * sheets and as records laid out for a struct.
 */
#include "core/config.h"

#include <fstream>
#include <sstream>

ConfigManager::ConfigManager(std::string folder) : folder(std::move(folder)) {}
ConfigManager::~ConfigManager() = default;
void ConfigManager::replace(const std::string& name, std::string_view text) {
  // The records hold views into the sheets' texts and lists, so they have to go before a sheet
  // does.
  tables.clear();
  sheets[name] = std::make_unique<Sheet>(name, text);
}

const Sheet& ConfigManager::sheet(const std::string& name) {
  auto& s = sheets[name];
  if (!s) {
    std::ifstream file(folder + "/" + name + ".tsv");
    if (!file) throw Error("no table " + name);
    std::stringstream content;
    content << file.rdbuf();
    s = std::make_unique<Sheet>(name, content.str());
  }
  return *s;
}

const Records& ConfigManager::records(std::string_view name, reflect::Fields fields, size_t size) {
  auto& t = tables[fields.data()];
  if (!t) t = std::make_unique<Records>(sheet(std::string(name)), fields, size, name);
  return *t;
}

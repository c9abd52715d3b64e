/*
 * Keeps settings as strings in memory, loads them from a JSON file and writes the whole map back
 * after changes. Setters mark the map as changed and post a single flush to the queue, so changes
 * made before it runs share one write. The destructor flushes what is left.
 */
#include "platform/os/userdefaults.h"

#include <nlohmann/json.hpp>

#include "base/parts.h"
#include "base/texts.h"
#include "platform/os/files.h"

static const Service<UserDefaults> service{
    Life::Process, 10, [](Run& run) { run.add<UserDefaults>(the<Files>().getWritablePath() / "defaults.json", the<MainQueue>()); }};

UserDefaults::UserDefaults(std::filesystem::path path, MainQueue& queue) : file(std::move(path)), queue(queue) {
  const auto content = Files::readAt(file);
  // Broken JSON doesn't throw here but gives a value that is no object, so the map stays empty.
  const auto stored = nlohmann::json::parse(content.value_or(""), nullptr, false);
  if (stored.is_object())
    for (auto& [key, value] : stored.items())
      if (value.is_string()) values[key] = value.get<std::string>();
}
UserDefaults::~UserDefaults() {
  protect("user defaults", [this] { flush(); });
}
std::string UserDefaults::getString(std::string_view key, std::string_view otherwise) const {
  const auto at = values.find(key);
  return at == values.end() ? std::string(otherwise) : at->second;
}
i64 UserDefaults::getInteger(std::string_view key, i64 otherwise) const { return toNumber(getString(key)).value_or(otherwise); }
void UserDefaults::setString(std::string_view key, std::string_view value) {
  const auto at = values.find(key);
  // Setting the same value again causes no write.
  if (at != values.end() && at->second == value) return;
  values.insert_or_assign(std::string(key), std::string(value));
  flushLater();
}
void UserDefaults::remove(std::string_view key) {
  if (const auto at = values.find(key); at != values.end()) {
    values.erase(at);
    flushLater();
  }
}
void UserDefaults::flushLater() {
  isChanged = true;
  if (std::exchange(isScheduled, true)) return;
  queue.post([this, alive = std::weak_ptr(alive)] {
    // `alive` expires with this object, so a flush still queued then returns before it touches
    // `this`.
    if (alive.expired()) return;
    isScheduled = false;
    flush();
  });
}
void UserDefaults::flush() {
  if (!isChanged) return;
  // Invalid UTF-8 is replaced, where dump() would otherwise throw.
  Files::write(file, nlohmann::json(values).dump(1, ' ', false, nlohmann::json::error_handler_t::replace));
  isChanged = false;  // only now: if the disk was full, write() has thrown, and a later flush tries again
}

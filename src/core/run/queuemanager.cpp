#include "core/run/queuemanager.h"

#include "base/parts.h"
#include "platform/os/files.h"

static const Service<QueueManager> service{Life::Run, 46};

Sqlite& QueueManager::open() {
  if (db.isOpen()) return db;
  db = Sqlite(the<Files>().getWritablePath() / "client.db");
  db.excute("CREATE TABLE IF NOT EXISTS queue (id INTEGER PRIMARY KEY AUTOINCREMENT, name TEXT NOT NULL, value TEXT NOT NULL)");
  return db;
}
void QueueManager::push(std::string_view queue, std::string_view value) {
  open().excute("INSERT INTO queue (name, value) VALUES (?, ?)", {std::string(queue), std::string(value)});
}
std::optional<std::string> QueueManager::pop(std::string_view queue) {
  const auto oldest = open().excute("SELECT id, value FROM queue WHERE name = ? ORDER BY id LIMIT 1", {std::string(queue)});
  if (oldest.empty()) return {};
  db.excute("DELETE FROM queue WHERE id = ?", {oldest[0].number("id")});
  return oldest[0].text("value");
}

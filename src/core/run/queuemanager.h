#pragma once
#include "platform/os/sqlite.h"

/// Queues of texts that outlive the program, told apart by name.
class QueueManager {
 public:
  void push(std::string_view queue, std::string_view value);
  std::optional<std::string> pop(std::string_view queue);  // the oldest

 private:
  Sqlite& open();
  Sqlite db;
};

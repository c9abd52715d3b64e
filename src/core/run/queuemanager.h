#pragma once
#include "platform/os/sqlite.h"

/// Named queues of texts. They are still there when the program starts again.
class QueueManager {
 public:
  void push(std::string_view queue, std::string_view value);
  std::optional<std::string> pop(std::string_view queue);  // takes the oldest text out of the queue

 private:
  Sqlite& open();
  Sqlite db;
};

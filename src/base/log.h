#pragma once
#include "base/run.h"

/// The client's log, which goes to standard error. Without a Log in the run, log() does nothing.
class Log {
 public:
  enum Level { Debug, Info, Release, Error, Silent };  // players' logs show Release and above
  explicit Log(Level lowest = Release) : lowest(lowest) {}
  void write(Level level, std::string_view line);
  std::function<void(Level, std::string_view)> also;  // called for every line, whatever its level
  Level lowest;                                       // lines below this level aren't written; Silent: none is
};
void log(Log::Level level, std::string_view line);
inline void log_info(std::string_view line) { log(Log::Info, line); }
inline void log_debug(std::string_view line) { log(Log::Debug, line); }
inline void release_print(std::string_view line) { log(Log::Release, line); }
inline void log_error(std::string_view line) { log(Log::Error, line); }

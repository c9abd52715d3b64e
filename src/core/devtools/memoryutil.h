#pragma once
#include <unordered_map>

#include "base/run.h"

/// Counts the calls of every function of one thread, with the time that they take and the memory that they keep. Only the build "profile"
/// calls it:
///   cmake --preset profile && cmake --build --preset profile
/// With Debug = true in the settings F8 begins to record, and F9 writes the file.
class MemoryUtil {
 public:
  ~MemoryUtil();
  void Init();                                                         // begins a new recording of this thread's calls
  bool stop();                                                         // ends the recording, and returns whether there was one
  void PrintAllLog(const std::string& filename = "clientMemory.txt");  // does nothing if there was no recording yet
  void enter(void* function);
  void leave(void* function);

 private:
  struct Record {
    i64 count = 0, depth = 0;
    double milliseconds = 0, kilobytes = 0, startTime = 0, startMemory = 0;
  };
  Record& recordOf(void* function);
  double kilobytesHeld() const;  // what this thread holds without the recorder's own notes
  std::unordered_map<void*, Record> records;
  i64 ownBytes = 0;  // how much memory the records have taken
  bool hasRecorded = false;
};

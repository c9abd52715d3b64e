#pragma once
#include <unordered_map>

#include "base/trace.h"

/// Finds the source lines that allocate. Recording costs much time and is switched on by a developer; otherwise allocations are only
/// counted.
class Memdetect {
 public:
  Memdetect() = default;
  ~Memdetect();
  void StartRecordAlloc(bool ignoreLine = false);  // ignoreLine: counts by file, not by line. A second call ends the recording
  void stop();                                     // ends the recording; the next call of StopRecordAllocAndDumpStat() writes it
  void StopRecordAllocAndDumpStat(const std::string& filename = "memAlloc.csv");

  static size_t allocations();  // how many there were in the whole program since its start
  static size_t heapInUse();    // bytes; counting them takes milliseconds
  static i64 heldByThread();    // bytes that this thread has allocated, less those that it has freed, perhaps for other threads

  void note(size_t size);  // records an allocation of that many bytes

 private:
  struct Place {
    Stack stack;
    size_t count = 0, bytes = 0;
  };
  bool busy = false;      // whether note() is running
  bool byFile = false;    // whether to count by file, not by line
  bool isUnsaved = true;  // whether the recording isn't written to a file yet; at first it is empty
  std::unordered_map<size_t, Place> places;
};

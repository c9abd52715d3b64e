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
  void StopRecordAllocAndDumpStat(const std::string& filename = "memAlloc.csv");

  static size_t allocations();  // of the whole program since the start
  static size_t heapInUse();    // bytes; to count them takes milliseconds
  static i64 heldByThread();    // allocated less freed by this thread, in bytes: below 0 if it has freed what others allocated

  void note(size_t size);  // an allocation of the thread that records

 private:
  struct Place {
    Stack stack;
    size_t count = 0, bytes = 0;
  };
  bool busy = false, byFile = false, any = false;
  std::unordered_map<size_t, Place> places;
};

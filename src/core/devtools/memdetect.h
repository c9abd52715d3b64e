#pragma once
#include <unordered_map>

#include "base/trace.h"

/// Finds the source lines that allocate. Recording costs much time and is switched on by a developer; otherwise allocations are only
/// counted.
class Memdetect {
 public:
  Memdetect() = default;
  ~Memdetect();
  void StartRecordAlloc(bool ignoreLine = false);  // by file only; while it runs, it stops it instead
  void StopRecordAllocAndDumpStat(const std::string& filename = "memAlloc.csv");

  static size_t allocations();  // of the whole program since the start
  static size_t heapInUse();    // bytes; to count them takes milliseconds
  static i64 heldByThread();    // bytes that this thread has taken, without those that it has given back; below 0 where others took them

  void note(size_t size);  // an allocation of the thread that records

 private:
  struct Place {
    Stack stack;
    size_t count = 0, bytes = 0;
  };
  bool busy = false, byFile = false, any = false;
  std::unordered_map<size_t, Place> places;
};

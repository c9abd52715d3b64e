#include "core/devtools/memdetect.h"

#include <malloc.h>

#include <atomic>
#include <fstream>
#include <new>

#include "base/log.h"
#include "base/parts.h"

static const Service<Memdetect> service{Life::Process, -100};

// No member of the recorder, since threads also allocate before it is made and after it is gone.
static constinit std::atomic<size_t> allocated = 0;
static thread_local constinit Memdetect* recording = nullptr;
static thread_local constinit i64 held = 0;

#if !__has_feature(address_sanitizer)  // the sanitizer has its own operator new
// The operators below replace the runtime library's. If they were inlined, the compiler would take them for a mix of two allocators.
[[gnu::noinline]] void* operator new(size_t size) {
  allocated.fetch_add(1, std::memory_order_relaxed);
  if (recording) [[unlikely]]
    recording->note(size);
  if (void* p = std::malloc(size)) {
    held += i64(malloc_usable_size(p));
    return p;
  }
  throw std::bad_alloc();
}
[[gnu::noinline]] void operator delete(void* p) noexcept {
  held -= i64(malloc_usable_size(p));
  std::free(p);
}
[[gnu::noinline]] void operator delete(void* p, size_t) noexcept { operator delete(p); }
#endif

size_t Memdetect::heapInUse() {
  const auto heap = mallinfo2();
  return heap.uordblks + heap.hblkhd;  // hblkhd: blocks that have pages of their own
}
size_t Memdetect::allocations() { return allocated; }
i64 Memdetect::heldByThread() { return held; }
Memdetect::~Memdetect() { recording = nullptr; }

void Memdetect::note(size_t size) {
  if (busy) return;  // the recorder's own notes allocate, too
  busy = true;
  Stack stack;
  constexpr int skipped = 2;  // this function, and operator new
  stack.take(skipped);
  size_t hash = 0;
  for (size_t i = 0; i < stack.depth; ++i) hash = (hash ^ stack.places[i]) * 0x9e3779b97f4a7c15u;
  auto& place = places[hash];
  if (!place.count) place.stack = stack;
  ++place.count;
  place.bytes += size;
  busy = false;
}
void Memdetect::StartRecordAlloc(bool ignoreLine) {
  if (recording) return StopRecordAllocAndDumpStat();  // a second call ends the recording
  places.clear();
  byFile = ignoreLine;
  isUnsaved = true;
  recording = this;
}

/// The innermost line of code that needed the memory for itself.
static std::string responsibleLine(const Stack& stack, bool byFile) {
  const auto allocatesForCallers = [](const std::string& file) {
    const auto isIn = [&file](std::string_view folder) { return file.find(folder) != file.npos; };
    const bool isLibrary = !isIn("/src/");
    return isLibrary || isIn("/src/base/") || isIn("/devtools/");
  };
  for (size_t i = 0; i < stack.depth; ++i)
    for (auto& line : linesAt(stack.places[i])) {
      if (allocatesForCallers(line.file)) continue;
      const std::string file = line.file.substr(line.file.find_last_of('/') + 1);
      return byFile ? file : text("%s__%s", file, line.line);
    }
  return "?";
}
void Memdetect::stop() { recording = nullptr; }
void Memdetect::StopRecordAllocAndDumpStat(const std::string& filename) {
  stop();
  if (!isUnsaved) return;
  struct Sum {
    std::string line;
    size_t count = 0;
    double kilobytes = 0;
  };
  std::map<std::string, Sum> sums;
  for (auto& [hash, place] : places) {
    const auto line = responsibleLine(place.stack, byFile);
    auto& sum = sums[line];
    sum.line = line;
    sum.count += place.count;
    sum.kilobytes += double(place.bytes) / 1024;
  }
  std::vector<Sum> sorted;
  for (auto& [line, sum] : sums) sorted.push_back(sum);
  std::ranges::sort(sorted, std::greater(), &Sum::kilobytes);

  std::ofstream file(filename);
  file << "fileLine, count, mem K, avg K\n";
  for (auto& s : sorted) file << text("%s, %d, %f, %f\n", s.line, s.count, s.kilobytes, s.kilobytes / double(s.count));
  if (!file.flush()) return log_error("can't open file:" + filename);  // the recording is kept
  places.clear();
  isUnsaved = false;
}

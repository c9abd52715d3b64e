#include "core/devtools/memoryutil.h"

#include <fstream>

#include "base/parts.h"
#include "base/trace.h"
#include "core/devtools/memdetect.h"
#include "platform/os/clock.h"

static const Service<MemoryUtil> service{Life::Process, -90};

static double kilobytesInUse() { return double(Memdetect::heapInUse()) / 1024; }

void MemoryUtil::Init() {
  records.clear();
  recording = true;
}
void MemoryUtil::enter(void* function) {
  if (!recording || std::exchange(busy, true)) return;  // what it calls itself does not count
  auto& r = records[function];
  ++r.count;
  if (!r.depth++) {  // a function that calls itself counts its time once
    r.startMemory = kilobytesInUse();
    r.startTime = processorTime();
  }
  busy = false;
}
void MemoryUtil::leave(void* function) {
  if (!recording || std::exchange(busy, true)) return;
  if (auto& r = records[function]; r.depth && !--r.depth) {
    r.milliseconds += (processorTime() - r.startTime) * 1000;
    r.kilobytes += kilobytesInUse() - r.startMemory;
  }
  busy = false;
}
void MemoryUtil::PrintAllLog(const std::string& filename) {
  const bool wasRecording = std::exchange(recording, false);
  std::vector<std::pair<void*, Record>> all(records.begin(), records.end());
  std::ranges::sort(all, [](auto& a, auto& b) {
    return std::pair(a.second.kilobytes, a.second.milliseconds) > std::pair(b.second.kilobytes, b.second.milliseconds);
  });
  std::ofstream file(filename);
  for (auto& [function, r] : all) {
    if (r.kilobytes <= 0 && r.milliseconds <= 0) continue;
    const auto lines = linesAt(reinterpret_cast<uintptr_t>(function));
    const std::string key = lines.empty() ? "C_FUNC" : text("%s:%s", lines.back().where(), lines.back().function);
    file << text(" %s  totalTime=%d  Count=%d  averageTime=%d totalAdd=%d\n", key, r.milliseconds, r.count,
                 r.milliseconds / double(r.count), r.kilobytes);
  }
  recording = wasRecording;
}

// The compiler calls these around every function when it is told to.
extern "C" {
void __cyg_profile_func_enter(void* function, void*) {
  if (auto* m = maybe<MemoryUtil>()) m->enter(function);
}
void __cyg_profile_func_exit(void* function, void*) {
  if (auto* m = maybe<MemoryUtil>()) m->leave(function);
}
}

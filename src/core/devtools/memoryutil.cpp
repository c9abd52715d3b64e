#include "core/devtools/memoryutil.h"

#include <fstream>

#include "base/parts.h"
#include "base/trace.h"
#include "core/devtools/memdetect.h"
#include "platform/os/clock.h"

static const Service<MemoryUtil> service{Life::Process, -90};

// The recorder that notes this thread's calls. It is null while the recorder itself works, since its own calls would be reported, too.
static thread_local constinit MemoryUtil* recording = nullptr;

MemoryUtil::~MemoryUtil() { recording = nullptr; }
void MemoryUtil::Init() {
  records.clear();
  ownBytes = 0;
  hasRecorded = true;
  recording = this;
}
bool MemoryUtil::stop() { return std::exchange(recording, nullptr); }
double MemoryUtil::kilobytesHeld() const { return double(Memdetect::heldByThread() - ownBytes) / 1024; }
MemoryUtil::Record& MemoryUtil::recordOf(void* function) {
  const i64 before = Memdetect::heldByThread();
  Record& r = records[function];
  ownBytes += Memdetect::heldByThread() - before;
  return r;
}
void MemoryUtil::enter(void* function) {
  auto& r = recordOf(function);
  ++r.count;
  ++r.depth;
  if (r.depth > 1) return;  // a function that calls itself counts its time once
  r.startMemory = kilobytesHeld();
  r.startTime = processorTime();
}
void MemoryUtil::leave(void* function) {
  auto& r = recordOf(function);
  if (!r.depth) return;  // the call began before the recording
  --r.depth;
  if (r.depth) return;  // an outer call of the same function goes on
  r.milliseconds += (processorTime() - r.startTime) * 1000;
  r.kilobytes += kilobytesHeld() - r.startMemory;
}
void MemoryUtil::PrintAllLog(const std::string& filename) {
  if (!hasRecorded) return;
  MemoryUtil* const paused = std::exchange(recording, nullptr);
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
  recording = paused;
}

[[gnu::no_instrument_function]] static void note(void (MemoryUtil::*what)(void*), void* function) {
  MemoryUtil* const recorder = recording;
  if (!recorder) return;
  recording = nullptr;  // the functions that the recorder itself calls aren't recorded
  (recorder->*what)(function);
  recording = recorder;
}
// In the build "profile" the compiler calls these around every function.
extern "C" {
[[gnu::no_instrument_function]] void __cyg_profile_func_enter(void* function, void*) { note(&MemoryUtil::enter, function); }
[[gnu::no_instrument_function]] void __cyg_profile_func_exit(void* function, void*) { note(&MemoryUtil::leave, function); }
}

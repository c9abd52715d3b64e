#include "bench.h"

#include <malloc.h>
#include <cmath>
#include <cstdio>
#include <fstream>

#include "core/devtools/memdetect.h"
#include "platform/os/clock.h"

size_t Measure::allocations() { return Memdetect::allocations(); }
double Measure::megabytes() {
  malloc_trim(0);  // returns the memory that earlier benchmarks have freed to the system
  size_t whole = 0, resident = 0;
  std::ifstream("/proc/self/statm") >> whole >> resident;
  return double(resident) * 4096 / 1e6;
}

static double seconds(const std::function<void()>& fn, int times) {
  const double start = processorTime();
  for (int i = 0; i < times; ++i) fn();
  return processorTime() - start;
}
static int timesFor(const std::function<void()>& fn, double wanted) {
  int times = 1;
  while (times < 1 << 28 && seconds(fn, times) < wanted) times *= 2;
  return times;
}
static std::string readable(double seconds) {
  return seconds < 1e-6 ? text("%.1f ns", seconds * 1e9) : seconds < 1e-3 ? text("%.2f us", seconds * 1e6) : text("%.2f ms", seconds * 1e3);
}

void Measure::verdict(bool good) {
  std::printf("  %s\n", good ? "good" : "TOO MUCH");
  failed += !good;
}
void Measure::compare(std::string_view what, const std::function<void()>& ours, std::string_view other, const std::function<void()>& theirs,
                      double atMost) {
  constexpr double turn = 0.002;
  constexpr int turns = 101;
  const int oursTimes = timesFor(ours, turn), theirTimes = timesFor(theirs, turn);
  double a = 1e9, b = 1e9;  // the best turn of each, since other programs can only make a turn slower
  for (int i = 0; i < turns; ++i) {
    a = std::min(a, seconds(ours, oursTimes) / oursTimes);
    b = std::min(b, seconds(theirs, theirTimes) / theirTimes);
  }
  std::printf("%s", text("  %s: %s\n  %s: %s\n  %.2f times, at most %s", what, readable(a), other, readable(b), a / b, atMost).c_str());
  verdict(a / b <= atMost);
}
void Measure::limit(std::string_view what, double value, double atMost, std::string_view unit) {
  std::printf("%s", text("  %s: %s %s, at most %s", what, std::round(value * 1e4) / 1e4, unit, atMost).c_str());
  verdict(value <= atMost);
}

int main(int count, char** names) try {
  Measure measure;
  for (auto* bench : Bench::inOrder()) {
    if (count > 1 && std::find(names + 1, names + count, bench->name) == names + count) continue;
    std::printf("%s\n", std::string(bench->name).c_str());
    bench->run(measure);
  }
  return measure.failures() != 0;
} catch (const std::exception& e) {
  std::fprintf(stderr, "bench: %s\n", e.what());
  return 1;
}

/*
 * Runs the registered benchmarks in their order, or just those named on the command line, and
 * hands them one shared Measure. It prints a verdict for each comparison or limit and counts the
 * failures, which decide the exit code.
 */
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
  // The second number of statm counts resident pages, taken here as 4096 bytes each: 25,000 pages
  // give 102.4 MB.
  return double(resident) * 4096 / 1e6;
}

static double seconds(const std::function<void()>& fn, int times) {
  const double start = processorTime();
  for (int i = 0; i < times; ++i) fn();
  return processorTime() - start;
}
/// How many calls take about `wanted` seconds.
static int timesFor(const std::function<void()>& fn, double wanted) {
  // Doubling finds the count in few tries: a call of 300 ns needs 8192 calls to fill 2 ms, as 4096
  // take only 1.2 ms. The cap ends the search for calls that cost almost nothing.
  int times = 1;
  while (times < 1 << 28 && seconds(fn, times) < wanted) times *= 2;
  return times;
}
static std::string readable(double seconds) {
  if (seconds < 1e-6) return text("%.1f ns", seconds * 1e9);
  if (seconds < 1e-3) return text("%.2f us", seconds * 1e6);
  return text("%.2f ms", seconds * 1e3);
}

void Measure::verdict(bool good) {
  std::printf("  %s\n", good ? "good" : "TOO MUCH");
  failed += !good;
}
void Measure::compare(std::string_view what, const std::function<void()>& ours, std::string_view other, const std::function<void()>& theirs,
                      Allowed allowed) {
  constexpr double turn = 0.002;  // seconds
  constexpr int turns = 101;
  const int ourCalls = timesFor(ours, turn);
  const int theirCalls = timesFor(theirs, turn);
  double ourBest = 1e9, theirBest = 1e9;  // seconds for a call in the best turn, since other programs can only make a turn slower
  // The two sides alternate, so that a change in the load of the machine meets both.
  for (int i = 0; i < turns; ++i) {
    ourBest = std::min(ourBest, seconds(ours, ourCalls) / ourCalls);
    theirBest = std::min(theirBest, seconds(theirs, theirCalls) / theirCalls);
  }
  const double ratio = ourBest / theirBest;
  const double most = allowed.mostTimesAsLong;
  std::printf(
      "%s", text("  %s: %s\n  %s: %s\n  %.2f times, at most %s", what, readable(ourBest), other, readable(theirBest), ratio, most).c_str());
  verdict(ratio <= most);
}
void Measure::limit(std::string_view what, double value, double atMost, std::string_view unit) {
  // Only the printed value is rounded. With a limit of 0.2, a value of 0.20004 prints as 0.2 and
  // still fails.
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
  // Yields 0 or 1 rather than the count, since a system that keeps eight bits of the exit code
  // would turn 256 failures into success.
  return measure.failures() != 0;
} catch (const std::exception& e) {
  std::fprintf(stderr, "bench: %s\n", e.what());
  return 1;
}

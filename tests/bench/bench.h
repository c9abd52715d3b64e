#pragma once
#include "base/parts.h"

/// Compares the time that our code takes with that of the same work written by hand. Both run side by side, since machines and their load
/// differ:
///   const Bench events{"events", [](Measure& m) { m.compare("...", [&] { ... }, "...", [&] { ... }, {.mostTimesAsLong = 2}); }};
class Measure {
 public:
  struct Allowed {
    double mostTimesAsLong;
  };
  /// Runs both in turns. Fails if our code takes more than `allowed.mostTimesAsLong` times as long as the other.
  void compare(std::string_view what, const std::function<void()>& ours, std::string_view other, const std::function<void()>& theirs,
               Allowed allowed);
  /// Fails if a measured value is larger than a fixed limit.
  void limit(std::string_view what, double value, double atMost, std::string_view unit);
  size_t failures() const { return failed; }
  static size_t allocations();  // how many allocations this program has made so far
  static double megabytes();    // how much memory this program uses

 private:
  void verdict(bool good);
  size_t failed = 0;
};
struct Bench : Registered<Bench> {
  Bench(std::string_view name, void (*run)(Measure&), int order = 0) : Registered(order), name(name), run(run) {}
  std::string_view name;
  void (*run)(Measure&);
};

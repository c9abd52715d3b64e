#pragma once
#include "base/parts.h"

/// Measures this product against the same thing done by hand, in one run, as machines and their load differ.
/// const Bench events{"events", [](Measure& m) { m.compare("...", [&] { ... }, "...", [&] { ... }, 2); }};
class Measure {
 public:
  /// Runs both in turns; ours may take `atMost` times as long.
  void compare(std::string_view what, const std::function<void()>& ours, std::string_view other, const std::function<void()>& theirs,
               double atMost);
  /// A number with a limit of its own.
  void limit(std::string_view what, double value, double atMost, std::string_view unit);
  size_t failures() const { return failed; }
  static size_t allocations();  // of this program until now
  static double megabytes();    // of memory that it has

 private:
  void verdict(bool good);
  size_t failed = 0;
};
struct Bench : Registered<Bench> {
  Bench(std::string_view name, void (*run)(Measure&), int order = 0) : Registered(order), name(name), run(run) {}
  std::string_view name;
  void (*run)(Measure&);
};

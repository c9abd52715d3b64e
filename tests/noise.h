#pragma once
#include <chrono>
#include <cstdlib>

#include "damage.h"

/// Gives damaged data to the code that reads data from outside. To search for longer, set NOISE_SECONDS and run it under the sanitizers.
struct Noise {
  static constexpr unsigned seed = 7;
  Damage damage{std::string_view("\0\1\x7f\xff", 4), seed};
  /// Calls `read` with damaged copies of `good`. It may refuse them by an Error; anything else that it throws fails the test.
  template <class F> void spoil(const std::string& good, F&& read) {
    const char* seconds = std::getenv("NOISE_SECONDS");  // for each reader; ordinary test runs take only a little time
    const auto end = std::chrono::steady_clock::now() + std::chrono::duration<double>(seconds ? std::atof(seconds) : 0.3);
    while (std::chrono::steady_clock::now() < end) try {
        read(damage.of(good));
      } catch (const Error&) {}
  }
};

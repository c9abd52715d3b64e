#pragma once
#include <chrono>
#include <cstdlib>

#include "damage.h"

/// Feeds readers of outside bytes with damage. Under the sanitizers, NOISE_SECONDS=600 ./tests --gtest_filter='*Noise*:OutsideReaders*'
/// looks longer.
struct Noise {
  Damage damage{std::string_view("\0\1\x7f\xff", 4), 7};
  /// Calls read with damaged copies of what is good. An Error is an answer; anything else that is thrown is a fault.
  template <class F> void spoil(const std::string& good, F&& read) {
    const char* seconds = std::getenv("NOISE_SECONDS");  // for each reader; the tests are content with little
    const auto end = std::chrono::steady_clock::now() + std::chrono::duration<double>(seconds ? std::atof(seconds) : 0.3);
    while (std::chrono::steady_clock::now() < end) try {
        read(damage.of(good));
      } catch (const Error&) {}
  }
};

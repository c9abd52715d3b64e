#pragma once
#include <chrono>
#include <cstdlib>
#include <random>

#include "base/base.h"

/// Feeds readers of outside bytes with damage. Under the sanitizers, NOISE_SECONDS=600 ./tests --gtest_filter='*Noise*:OutsideReaders*'
/// looks longer.
struct Noise {
  std::minstd_rand random{7};
  size_t below(size_t n) { return n ? random() % n : 0; }
  std::string damage(std::string s) {
    for (size_t i = below(4) + 1; i > 0 && !s.empty(); --i) switch (below(5)) {
        case 0: s[below(s.size())] = char(random()); break;
        case 1: s.resize(below(s.size())); break;
        case 2: s.insert(below(s.size()), s.substr(below(s.size()), below(64))); break;
        case 3: s.erase(below(s.size()), below(32)); break;
        case 4: s[below(s.size())] ^= char(1 << below(8)); break;
      }
    return s;
  }
  /// Calls read with damaged copies of what is good. An Error is an answer; anything else that is thrown is a fault.
  template <class F> void spoil(const std::string& good, F&& read) {
    const char* seconds = std::getenv("NOISE_SECONDS");  // for each reader; the tests are content with little
    const auto end = std::chrono::steady_clock::now() + std::chrono::duration<double>(seconds ? std::atof(seconds) : 0.3);
    while (std::chrono::steady_clock::now() < end) try {
        read(damage(good));
      } catch (const Error&) {}
  }
};

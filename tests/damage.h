#pragma once
#include <random>

#include "base/base.h"

/// Damages texts and bytes at random: removes or doubles parts, and inserts wrong characters. Most of these come from `signs`, the
/// characters with a special meaning in the damaged format.
class Damage {
 public:
  explicit Damage(std::string_view signs, unsigned seed = 1) : signs(signs), random(seed) {}
  std::string of(std::string s) {
    for (size_t times = 1 + below(4); times; --times) {
      const size_t at = below(s.size() + 1);
      const size_t length = below(s.size() - at + 1);
      switch (below(5)) {
        case 0: s.erase(at, length); break;
        case 1: s.insert(below(s.size() + 1), s.substr(at, std::min<size_t>(length, 200))); break;
        case 2: s.insert(at, 1, signs[below(signs.size())]); break;
        case 3:
          if (at < s.size()) s[at] = signs[below(signs.size())];
          break;
        case 4:
          if (at < s.size()) s[at] = char(below(256));
      }
    }
    return s;
  }

 private:
  size_t below(size_t n) { return std::uniform_int_distribution<size_t>(0, n - 1)(random); }
  std::string_view signs;
  std::mt19937 random;
};

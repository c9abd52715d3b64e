#pragma once
#include <random>

#include "base/base.h"

/// Whatever is left to chance. A test that failed runs the same course again with the same seed.
i64 below(i64 n);  // 0 to n - 1
double between(double from, double to);
inline i64 upTo(size_t n) { return below(i64(n)) + 1; }  // 1 to n
template <class L> decltype(auto) oneOf(L& list) { return nth(list, upTo(std::size(list))); }
std::mt19937& dice();  // of this thread, for what takes one: std::ranges::shuffle(goods, dice())

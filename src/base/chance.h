#pragma once
#include <random>

#include "base/base.h"

/// All chance comes from here, so that a test that failed takes the same course again with the same seed.
i64 below(i64 n);  // 0 to n - 1
double between(double from, double to);
inline i64 upTo(size_t n) { return below(i64(n)) + 1; }  // 1 to n
template <class L> decltype(auto) oneOf(L& list) { return nth(list, upTo(std::size(list))); }
std::mt19937& dice();  // this thread's generator, for functions that take one: std::ranges::shuffle(goods, dice())

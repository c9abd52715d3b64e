#pragma once
#include <random>

#include "base/base.h"

/// All random numbers come from here, so that a failed test can be repeated with the same seed.
i64 below(i64 n);  // a random number from 0 to n - 1
double between(double from, double to);
inline i64 upTo(size_t n) { return below(i64(n)) + 1; }  // a random number from 1 to n
template <class L> decltype(auto) oneOf(L& list) { return nth(list, upTo(std::size(list))); }
std::mt19937& dice();  // this thread's generator, for functions that take one: std::ranges::shuffle(goods, dice())

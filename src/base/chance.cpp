/*
 * Draws numbers from a generator that each thread seeds for itself, at random, when it first needs
 * one.
 */
#include "base/chance.h"

i64 below(i64 n) {
  if (n < 1) throw Error(text("can't choose one out of %s: there must be at least one", n));
  return std::uniform_int_distribution<i64>(0, n - 1)(dice());
}
double between(double from, double to) { return std::uniform_real_distribution(from, to)(dice()); }
std::mt19937& dice() {
  thread_local std::mt19937 engine{std::random_device()()};
  return engine;
}

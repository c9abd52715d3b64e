/*
 * Draws evenly distributed whole numbers from one generator, seeded at first use.
 */
#include "localserver/chance.h"

i64 below(i64 n) {
  if (n < 1) throw Error("there is nothing to draw from");
  static std::mt19937 dice{std::random_device()()};
  return std::uniform_int_distribution<i64>(0, n - 1)(dice);
}
